/** The desktop's page around its sections, which the core sends whenever they change. */
import { pageHead } from '../../markup.ts';

const drawn = (sections: readonly string[]) =>
  `<div>${sections.map((title) => `<section aria-label="${title}"></section>`).join('\n')}</div>`;

/** What passes stands below the rest, always in sight: nothing moves under the pointer when it comes. */
export const desktopPage = (
  constant: readonly string[],
  passing: readonly string[],
) => `${pageHead('Desktop')}
<style>
  .light { color-scheme: light; }
  .dark { color-scheme: dark; }
  .dark img[data-template] { filter: invert(1); }
  body { display: flex; flex-direction: column; height: 100vh; font-size: 13px; }
  main, aside { padding: 12px 0 0 12px; overflow: auto; scrollbar-gutter: stable; }
  main { flex: 1; }
  aside { flex: none; max-height: 60vh; border-top: 1px solid var(--line); }
  main > div, aside > div { columns: 18rem; column-gap: 12px; }
  aside:not(:has(section:not(:empty))) { display: none; }
  section { break-inside: avoid; margin-bottom: 12px; padding: 10px 16px; border: 1px solid var(--line); border-radius: 12px;
    background: var(--card); overflow-wrap: anywhere; }
  section:empty { display: none; }
  section::before { content: attr(aria-label); display: block; margin-bottom: 4px; color: var(--soft); font-size: 11px;
    font-weight: 600; }
  [role="dialog"] + [role="dialog"], article + article { margin-top: 12px; padding-top: 12px; border-top: 1px solid var(--line); }
  h2, p { margin: 0 0 8px; font-size: inherit; white-space: pre-wrap; }
  p, small, kbd, label { color: var(--soft); font: inherit; }
  button { margin: 2px 4px 2px 0; padding: 2px 10px; border-radius: 7px; }
  button.main, [aria-pressed="true"] { border-color: transparent; background: var(--accent); color: var(--card); }
  input, textarea { display: block; width: 100%; margin: 4px 0; padding: 4px 8px; border: 1px solid var(--line);
    border-radius: 7px; background: var(--page); color: var(--ink); font: inherit; }
  ul { margin: 0; padding: 0; list-style: none; }
  section > ul { margin: 0 -8px; }
  ul ul { margin-left: 16px; }
  [role^="menuitem"] { display: flex; gap: 8px; padding: 2px 8px; border-radius: 6px; cursor: default; }
  kbd { margin-left: auto; white-space: nowrap; }
  [data-press]:not(button, [aria-disabled="true"]):hover { background: var(--hover); }
  [aria-disabled="true"] { opacity: 0.45; }
  [aria-checked]::before { content: ""; width: 1em; }
  [aria-checked="true"]::before { content: "✓"; }
  [role="separator"] { margin: 4px 8px; border-top: 1px solid var(--line); }
  img { height: 1.2em; vertical-align: text-bottom; }
  output { padding: 1px 7px; border-radius: 99px; background: var(--accent); color: var(--card); }
</style>
<body>
<main>${drawn(constant)}</main>
<aside>${drawn(passing)}</aside>
<script>
  const socket = new WebSocket(location.href.replace('http', 'ws').replace(/desktop$/, 'look'));
  socket.onmessage = ({ data }) => {
    const { look, changed } = JSON.parse(data);
    document.documentElement.className = look;
    for (const [title, markup] of changed) {
      document.querySelector('section[aria-label="' + title + '"]').innerHTML = markup;
    }
  };
  // A drawing that comes while the button is down replaces or moves what is under it, and the browser tells of no click.
  let held;
  document.addEventListener('mousedown', ({ target, button }) => {
    held = button === 0 ? target : undefined;
  });
  document.addEventListener('mouseup', () => {
    press(held);
    held = undefined;
  });
  // Without a count of clicks it came from the keyboard.
  document.addEventListener('click', ({ target, detail }) => {
    if (detail === 0) press(target);
  });
  function press(target) {
    const pressed = target?.closest('[data-press]:not([aria-disabled="true"])');
    if (!pressed) return;
    const named = pressed.closest('[role="dialog"], form')?.querySelectorAll('[name]') ?? [];
    const fields = Object.fromEntries([...named].map((field) => [field.name, field.value]));
    socket.send(JSON.stringify({ press: pressed.dataset.press, fields }));
  }
</script>`;
