/** The desktop's page around its sections, which the core sends whenever they change. */
export const desktopPage = (sections: readonly string[]) => `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>Desktop</title>
<style>
  :root { color-scheme: light dark; font: 13px/1.6 system-ui, sans-serif; --line: color-mix(in srgb, currentColor 18%, transparent); }
  body { columns: 20rem; column-gap: 2rem; margin: 0 auto; max-width: 64rem; padding: 1.25rem; }
  section { break-inside: avoid; margin: 0 0 1.25rem; }
  section:empty { display: none; }
  section::before { content: attr(aria-label); display: block; font-weight: 600; margin-bottom: 0.25rem; opacity: 0.55; }
  [role="menu"] { list-style: none; margin: 0; padding: 0; }
  [role="menu"] [role="menu"] { border-left: 1px solid var(--line); margin: 0 0 0.25rem 0.5rem; padding-left: 0.5rem; }
  [role^="menuitem"] { border-radius: 5px; cursor: default; padding: 0 0.5rem; }
  [data-press]:not([aria-disabled="true"]):hover { background: color-mix(in srgb, currentColor 10%, transparent); }
  [aria-disabled="true"] { opacity: 0.45; }
  [aria-checked="true"]::before { content: "✓ "; }
  [role="separator"] { border-top: 1px solid var(--line); margin: 0.25rem 0.5rem; }
  [role="dialog"], article { border: 1px solid var(--line); border-radius: 10px; margin: 0.5rem 0; padding: 0.75rem 1rem; }
  p { white-space: pre-wrap; }
  h2, p { font-size: inherit; margin: 0 0 0.5rem; }
  button { background: none; border: 1px solid var(--line); border-radius: 6px; color: inherit; font: inherit; margin: 0 0.25rem 0.25rem 0; padding: 0.1rem 0.6rem; }
  input, textarea { box-sizing: border-box; display: block; font: inherit; margin-bottom: 0.25rem; width: 100%; }
  kbd, small { font: inherit; opacity: 0.6; }
</style>
<body>
${sections.map((title) => `<section aria-label="${title}"></section>`).join('\n')}
<script>
  const socket = new WebSocket(location.href.replace('http', 'ws').replace(/desktop$/, 'look'));
  socket.onmessage = ({ data }) => {
    for (const [title, markup] of JSON.parse(data)) {
      document.querySelector('section[aria-label="' + title + '"]').innerHTML = markup;
    }
  };
  document.addEventListener('click', ({ target }) => {
    const pressed = target.closest('[data-press]:not([aria-disabled="true"])');
    if (!pressed) return;
    const named = pressed.closest('[role="dialog"], form')?.querySelectorAll('[name]') ?? [];
    const fields = Object.fromEntries([...named].map((field) => [field.name, field.value]));
    socket.send(JSON.stringify({ press: pressed.dataset.press, fields }));
  });
</script>`;
