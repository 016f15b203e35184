export function escaped(text: string): string {
  return text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
}

/** A page of one card, for what a system browser shows. */
export function page(title: string, body: string, status = 200): Response {
  const text = `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title}</title>
<style>
  :root { color-scheme: light dark; --ink: light-dark(#1d1d1f, #f2f2f4); --soft: light-dark(#62626a, #a6a6ae);
    --line: light-dark(#e2e2e6, #3a3a40); --page: light-dark(#f5f5f7, #19191b); --card: light-dark(#fff, #232326);
    --hover: light-dark(#f5f5f7, #2d2d31); --accent: light-dark(#3558d6, #8aa2ff); }
  * { box-sizing: border-box; }
  body { display: grid; place-items: center; min-height: 100vh; margin: 0; padding: 16px;
    background: var(--page); color: var(--ink); font: 14px/1.45 system-ui, sans-serif; }
  main { width: min(100%, 384px); padding: 32px; border: 1px solid var(--line); border-radius: 16px;
    background: var(--card); }
  h1 { margin: 0; font-size: 20px; font-weight: 600; }
  p { margin: 4px 0 0; color: var(--soft); }
  form { display: grid; gap: 8px; margin-top: 24px; }
  button { min-height: 40px; border: 1px solid var(--line); border-radius: 10px; background: none; color: inherit;
    font: inherit; cursor: pointer; }
  button:hover { background: var(--hover); }
  button:focus-visible { outline: 2px solid var(--accent); outline-offset: 2px; }
  .account { display: flex; align-items: center; gap: 12px; padding: 12px; text-align: start; }
  .account strong, .account small { display: block; font-weight: 500; }
  .account small { color: var(--soft); font-size: 12px; font-weight: 400; }
  .account img, .face { flex: none; width: 36px; height: 36px; border-radius: 50%; }
  .face { display: grid; place-items: center; background: var(--hover); color: var(--soft); font-weight: 600; }
  .quiet { border-color: transparent; color: var(--soft); }
</style>
<main>
<h1>${title}</h1>
${body}
</main>
</html>`;
  return new Response(text, { status, headers: { 'content-type': 'text/html; charset=utf-8' } });
}
