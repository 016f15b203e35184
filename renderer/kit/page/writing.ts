/** Whether somebody is in the middle of some words: they stand in the field that has the focus. */
export function isWriting(): boolean {
  return isFilled(document.activeElement);
}

/** The same for one part of the page, which may not be there. */
export function isWritingIn(part: Element | null): boolean {
  return part?.contains(document.activeElement) === true && isWriting();
}

function isFilled(field: Element | null): boolean {
  // A tick box has a value too, which nobody typed.
  if (field instanceof HTMLInputElement && !field.matches(':read-write, [readonly]')) return false;
  if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) return field.value !== '';
  return field instanceof HTMLElement && field.isContentEditable && field.textContent !== '';
}
