/** Rows bear their ids in `data-row-id`. A row that can't take the focus itself leaves it to its list. */

export function findRow(list: HTMLElement, id: string): HTMLElement | null {
  return list.querySelector<HTMLElement>(`[data-row-id="${CSS.escape(id)}"]`);
}

export function focusAndScroll(list: HTMLElement, id: string, takesFocus: boolean) {
  const row = findRow(list, id);
  row?.scrollIntoView({ block: 'nearest' });
  if (takesFocus) (row && isFocusable(row) ? row : list).focus({ preventScroll: true });
}

/** Gives the focus to a clicked row, so that the keys go on from there. */
export function focusClicked(list: HTMLElement, id: string) {
  const row = findRow(list, id);
  if (row && isFocusable(row)) row.focus({ preventScroll: true });
  else if (!list.contains(document.activeElement)) list.focus({ preventScroll: true });
}

/**
 * A list that keeps the focus says, and shows, which of its rows the keys are at. `listId` makes the row's own id one
 * of a kind in the page.
 */
export function tellActive(list: HTMLElement, id: string | undefined, listId: string) {
  const row = id === undefined ? null : findRow(list, id);
  const active = row && !isFocusable(row) ? row : undefined;
  for (const former of list.querySelectorAll<HTMLElement>('[data-active]'))
    if (former !== active) delete former.dataset.active;
  if (!active) return list.removeAttribute('aria-activedescendant');
  active.dataset.active = '';
  active.id ||= `${listId}-${id}`;
  list.setAttribute('aria-activedescendant', active.id);
}

/** The menu key speaks to what has the focus. Where that is a list, it means the row that the keys are at. */
export function passMenuKey(event: MouseEvent) {
  const { target, button, type } = event;
  const row = button < 0 && target instanceof Element && target.ariaActiveDescendantElement;
  if (row && !row.dispatchEvent(new MouseEvent(type, event))) event.preventDefault();
}

function isFocusable(row: HTMLElement): boolean {
  return row.tabIndex >= 0;
}
