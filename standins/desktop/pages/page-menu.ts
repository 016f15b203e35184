/**
 * A context menu inside the page that asked for it. Like the system's own it takes the pointer and the keys while it
 * is open, and the page notices nothing: no event, no change of focus. The function is handed over as text, so it
 * uses nothing from outside itself.
 */
export interface MenuRow {
  /** What the answer names. */
  number: number;
  type: string;
  label: string;
  /**
   * Only drawn, at the right end of the row. `press` doesn't look at it.
   */
  keys: string;
  enabled: boolean;
  checked: boolean;
  /**
   * A row with a submenu unfolds when pointed at and is itself never the answer.
   */
  rows?: MenuRow[];
}

/** In the page: `open(rows, at)` answers the number of the chosen row, or nothing; `close()` takes it away. */
export const PAGE_MENU = 'menuOfDesktop';

/**
 * Adds the listeners once and puts `open` and `close` under `name`. While a menu is open, keys go
 * to `press` and the pointer to `follow`. Both work on the deepest entries of `levels`, and
 * `close` settles the promise that `open` gave.
 */
export function offerMenus(name: string): void {
  const look = `
    [role=menu] { position: fixed; inset: auto; box-sizing: border-box; min-width: 160px; max-height: 100vh; margin: 0;
      padding: 5px; overflow: auto; border: 0; border-radius: 10px; font: 13px/22px system-ui, sans-serif;
      background: light-dark(#f9f9f9, #2d2d30); color: light-dark(#1d1d1f, #f2f2f2); user-select: none; cursor: default;
      box-shadow: 0 0 0 1px light-dark(#0002, #fff2), 0 8px 24px #0004; color-scheme: light dark; pointer-events: auto; }
    [role^=menuitem] { display: flex; gap: 24px; padding: 0 10px 0 22px; border-radius: 5px; white-space: nowrap; }
    [role^=menuitem]::after { content: attr(data-keys); margin-left: auto; opacity: 0.6; }
    [aria-checked=true]::before { content: '✓'; position: absolute; left: 11px; }
    [aria-disabled=true] { opacity: 0.4; }
    [aria-current] { background: #2563eb; color: #fff; }
    [role=separator] { margin: 5px 10px; border-top: 1px solid light-dark(#0002, #fff2); }`;

  /** The menu itself first, then its open submenus. */
  let levels: { list: HTMLElement; rows: MenuRow[]; current: number }[] = [];
  // Set exactly while a menu is open, and the listeners below go by that.
  let host: HTMLElement | undefined;
  let answer: (chosen?: number) => void = () => {};
  // Where the pointer last was while no menu was open, for an `open` without a place.
  let pointer = { x: 0, y: 0 };

  function open(rows: MenuRow[], at = pointer): Promise<number | undefined> {
    // A menu that is still open ends first, and its promise resolves with nothing. This must come
    // before `answer` is replaced, or that promise would stay pending.
    close();
    host = document.createElement('div');
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(look);
    // In a shadow root the page's selectors don't reach the menu, nor do these styles reach the
    // page.
    host.attachShadow({ mode: 'open' }).adoptedStyleSheets = [sheet];
    // Outside a modal sheet nothing can be pressed.
    ([...document.querySelectorAll(':modal')].at(-1) ?? document.documentElement).append(host);
    show(rows, at.x, at.y, at.x);
    return new Promise((resolve) => {
      answer = resolve;
    });
  }

  function close(chosen?: number): void {
    host?.remove();
    host = undefined;
    levels = [];
    answer(chosen);
  }

  /** To the right of `x`, or else to the left of `otherwise`. */
  function show(rows: MenuRow[], x: number, y: number, otherwise: number): void {
    const list = Object.assign(document.createElement('div'), { role: 'menu', popover: 'manual' });
    list.append(...rows.map(drawRow));
    host?.shadowRoot?.append(list);
    // Puts the list in the top layer, above the page. It must be in the document by now, and has a
    // size to measure only once it shows.
    list.showPopover();
    const { offsetWidth: width, offsetHeight: height } = list;
    // With a window 1000 wide, a list of 160 at 900 would end at 1060, so it goes to 900 - 160 =
    // 740. For a submenu `otherwise` is the left edge of its parent row.
    list.style.left = `${Math.max(0, x + width > innerWidth ? otherwise - width : x)}px`;
    // Moves up as far as needed: 300 high at 700 in a window of 800 starts at 500. A list that is
    // too tall starts at 0.
    list.style.top = `${Math.max(0, Math.min(y, innerHeight - height))}px`;
    levels.push({ list, rows, current: -1 });
  }

  function drawRow({ type, label, keys, enabled, checked, rows }: MenuRow): HTMLElement {
    const row = document.createElement('div');
    // Separators are elements too, so a row's place among the children equals its place in `rows`.
    if (type === 'separator') return Object.assign(row, { role: 'separator' });
    const isTicked = type === 'checkbox' || type === 'radio';
    row.dataset.keys = rows ? '›' : keys;
    return Object.assign(row, {
      role: isTicked ? `menuitem${type}` : 'menuitem',
      textContent: label,
      ariaLabel: label,
      ariaDisabled: String(!enabled),
      ariaChecked: isTicked ? String(checked) : null,
      ariaHasPopup: rows ? 'menu' : null,
    });
  }

  const canBeChosen = (row?: MenuRow) => Boolean(row?.enabled && row.type !== 'separator');

  function point(depth: number, place: number): void {
    // Closes the submenus below this level, which belonged to the row pointed at before.
    for (const { list } of levels.splice(depth + 1)) list.remove();
    const level = levels[depth];
    if (!level) return;
    // -1 stands for no row, as over a separator, a disabled row or the padding.
    level.current = canBeChosen(level.rows[place]) ? place : -1;
    for (const [at, row] of [...level.list.children].entries()) {
      row.ariaCurrent = at === level.current ? 'true' : null;
    }
  }

  /** Answers whether the current row has a submenu. */
  function unfold(): boolean {
    const level = levels.at(-1);
    const rows = level?.rows[level.current]?.rows;
    const edges = level?.list.children[level.current]?.getBoundingClientRect();
    // The 5 pixels are the list's padding, so the first row of the submenu is level with its
    // parent.
    if (rows && edges) show(rows, edges.right, edges.top - 5, edges.left);
    return Boolean(rows);
  }

  function step(by: number): void {
    const level = levels.at(-1);
    if (!level) return;
    const places = level.rows.flatMap((row, place) => (canBeChosen(row) ? [place] : []));
    // Without a current row, down starts from -1 and reaches the first place, and up starts from 0
    // and reaches -1, which `at` reads as the last. Among three places, down from the last gives 3
    // % 3 = 0. If no row can be chosen, the result is -1.
    const from = level.current < 0 ? Math.min(0, -by) : places.indexOf(level.current);
    point(levels.length - 1, places.at((from + by) % places.length) ?? -1);
  }

  function choose(): void {
    const level = levels.at(-1);
    const row = level?.rows[level.current];
    if (row && !row.rows) close(row.number);
  }

  function press({ key }: KeyboardEvent): void {
    const chooses = key === 'Enter' || key === ' ';
    // The order counts, since `unfold` acts while it is asked. Enter on a row with a submenu opens
    // it and steps to its first row; otherwise it goes on to `choose`. Escape takes away one
    // submenu at a time and closes the menu only at the first level.
    if (key === 'ArrowDown') step(1);
    else if (key === 'ArrowUp') step(-1);
    else if ((key === 'ArrowRight' || chooses) && unfold()) step(1);
    else if (chooses) choose();
    else if ((key === 'ArrowLeft' || key === 'Escape') && levels.length > 1) levels.pop()?.list.remove();
    else if (key === 'Escape') close();
  }

  function follow(event: Event): void {
    // The path names the elements inside the open shadow root, whereas the event's target would
    // only be the host.
    const path = event.composedPath();
    const depth = levels.findIndex(({ list }) => path.includes(list));
    const place = [...(levels[depth]?.list.children ?? [])].findIndex((row) => path.includes(row));
    // Only when the row changes, or each movement over a parent row would close its submenu and
    // open it again. `point` goes first, so that this level is the deepest when `unfold` looks at
    // it.
    if (depth >= 0 && place !== levels[depth]?.current) {
      point(depth, place);
      unfold();
    }
    if (event.type !== 'click') return;
    // A click outside closes without a choice. One on a row with a submenu chooses nothing,
    // because the submenu is then the deepest level.
    if (depth < 0) close();
    else if (depth === levels.length - 1) choose();
  }

  const POINTING = [
    'pointermove',
    'pointerdown',
    'pointerup',
    'mousedown',
    'mouseup',
    'click',
    'contextmenu',
  ];
  // Listening on the window in the capture phase comes before the handlers of the page's elements.
  for (const type of [...POINTING, 'keydown']) {
    addEventListener(
      type,
      (event) => {
        if (event instanceof MouseEvent && !host) pointer = { x: event.clientX, y: event.clientY };
        if (!host) return;
        event.stopImmediatePropagation();
        event.preventDefault();
        if (event instanceof KeyboardEvent) press(event);
        else follow(event);
      },
      true,
    );
  }
  // `close` is wrapped so that an argument from outside can't pass for a chosen row.
  Object.defineProperty(globalThis, name, { value: { open, close: () => close() } });
}
