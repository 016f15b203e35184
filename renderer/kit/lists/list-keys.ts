/** Whose a key is: a list follows the arrows also when nothing in it has the focus, but never takes another's keys. */
import { hasOpenLayer } from '../page/free-keys.ts';

/** Tick boxes and buttons stand in rows and have no use for arrows. */
const TAKES_KEYS = [
  'input:not([type="checkbox"], [type="button"], [type="submit"])',
  'textarea',
  'select',
  'audio',
  'video',
].join();

/** What moves by arrows itself, and the places of the page that leave them to the list. */
const USES_ARROWS = ['grid', 'slider', 'separator', 'tree', 'combobox', 'listbox']
  .map((role) => `[role="${role}"]`)
  .concat('[data-code-scroll]')
  .join();
const LEAVES_ARROWS = '.shell-sidebar';

export function meantElsewhere(target: EventTarget | null, list: Element | null): boolean {
  const takesKeys = target instanceof HTMLElement && (target.isContentEditable || target.matches(TAKES_KEYS));
  return takesKeys || hasOpenLayer(list);
}

export function arrowMeantElsewhere(target: EventTarget | null, list: Element | null): boolean {
  if (meantElsewhere(target, list)) return true;
  const page: unknown[] = [null, window, document, document.body, document.documentElement];
  if (page.includes(target)) return false;
  if (!(target instanceof Element)) return true;
  const widget = target.closest(USES_ARROWS);
  if (widget && widget !== list) return true;
  return !list?.contains(target) && !target.closest(LEAVES_ARROWS);
}
