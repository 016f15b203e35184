import { pageHead } from '../../markup.ts';

/** A page of one card, for what a system browser shows. */
export function page(title: string, body: string, status = 200): Response {
  const text = `${pageHead(title)}
<style>
  body { display: grid; place-items: center; min-height: 100vh; padding: 16px; }
  main { width: min(100%, 384px); padding: 32px; border: 1px solid var(--line); border-radius: 16px;
    background: var(--card); }
  h1 { margin: 0; font-size: 20px; font-weight: 600; }
  p { margin: 4px 0 0; color: var(--soft); }
  form { display: grid; gap: 8px; margin-top: 24px; }
  button { min-height: 40px; }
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
