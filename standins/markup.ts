/** For the pages that stand-ins draw. */
export function escaped(text: string): string {
  // Each of the five characters becomes a numeric reference, so "<" turns into "&#60;", and the
  // result fits element content as well as attributes in either kind of quotes. One pass handles
  // them all, so the ampersands of new references aren't escaped again. Text that was escaped
  // before is: "&amp;" comes out as "&#38;amp;".
  return text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
}

/** How they begin: the same colours, light and dark, and no request for an icon. */
export const pageHead = (title: string) => `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<link rel="icon" href="data:,">
<title>${escaped(title)}</title>
<style>
  :root { color-scheme: light dark; --ink: light-dark(#1d1d1f, #f2f2f4); --soft: light-dark(#62626a, #a6a6ae);
    --line: light-dark(#e2e2e6, #3a3a40); --page: light-dark(#f5f5f7, #19191b); --card: light-dark(#fff, #232326);
    --hover: light-dark(#f0f0f3, #2d2d31); --accent: light-dark(#3558d6, #8aa2ff); }
  * { box-sizing: border-box; }
  body { margin: 0; background: var(--page); color: var(--ink); font: 14px/1.45 system-ui, sans-serif; }
  button { border: 1px solid var(--line); border-radius: 10px; background: none; color: inherit; font: inherit;
    cursor: pointer; }
  button:hover:not([aria-pressed="true"]) { background: var(--hover); }
  :focus-visible { outline: 2px solid var(--accent); outline-offset: 2px; }
  a { color: var(--accent); }
</style>`;
