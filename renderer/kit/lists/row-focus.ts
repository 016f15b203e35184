/** Rows bear their ids in `data-row-id`. A row that can't take the focus itself leaves it to its list. */

export function findRow(list: HTMLElement, id: string): HTMLElement | null {
  return list.querySelector<HTMLElement>(`[data-row-id="${CSS.escape(id)}"]`);
}

export function focusAndScroll(list: HTMLElement, id: string, takesFocus: boolean) {
  const row = findRow(list, id);
  row?.scrollIntoView({ block: 'nearest' });
  if (takesFocus) (row && isFocusable(row) ? row : list).focus({ preventScroll: true });
}

/** After a click the keys go on from there. */
export function focusClicked(list: HTMLElement, id: string) {
  const row = findRow(list, id);
  if (row && isFocusable(row)) row.focus({ preventScroll: true });
  else if (!list.contains(document.activeElement)) list.focus({ preventScroll: true });
}

function isFocusable(row: HTMLElement): boolean {
  return row.tabIndex >= 0;
}
