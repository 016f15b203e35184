import { textOf } from '../field/page-caret.ts';

/** Pixels. */
const NARROWEST_LETTER = 2;
const SINGLE_LINE = 24;

/**
 * Whether a field's text fits its composer in the collapsed form. In doubt that is measured on a copy: the composer itself
 * may be expanded, where the field is wider.
 */
export function fitsPill(field: HTMLElement | null | undefined): boolean {
  const composer = field?.closest('[data-composer]');
  if (!field || !composer?.isConnected) return true;
  const text = textOf(field);
  if (text === '') return true;
  if (text.includes('\n')) return false;
  if (composer.clientWidth > 0 && text.length * NARROWEST_LETTER > composer.clientWidth) return false;
  if (!composer.hasAttribute('data-expanded') && isOneLine(field)) return true;

  const copy = composer.cloneNode(true);
  if (!(copy instanceof HTMLElement)) return true;
  copy.inert = true;
  copy.toggleAttribute('data-measuring', true);
  copy.removeAttribute('data-expanded');
  composer.after(copy);
  const line = copy.querySelector('[role="textbox"]');
  const fits = !line || isOneLine(line);
  copy.remove();
  return fits;
}

function isOneLine(field: Element): boolean {
  return field.scrollWidth <= field.clientWidth && field.scrollHeight <= SINGLE_LINE;
}
