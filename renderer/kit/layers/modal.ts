import { useLayoutEffect, useState } from 'react';
import { giveFocusBack } from './focus.ts';

/** The open sheets, the newest last: while there are any, only the newest can be reached, by whatever means. */
const sheets: Element[] = [];

/** A layer that has led on to another page doesn't give the focus back to where it came from. */
export function useModal(sheet: { current: HTMLElement | null }, hasLedOn?: { current: boolean }) {
  // Asked before the sheet is drawn, since something in it may take the focus at once.
  const [cameFrom] = useState(() => document.activeElement);

  useLayoutEffect(() => {
    const element = sheet.current;
    if (!element) return;
    sheets.push(element);
    closeOffTheRest();
    return () => {
      sheets.splice(sheets.indexOf(element), 1);
      closeOffTheRest();
      if (!hasLedOn?.current) giveFocusBack(element, cameFrom);
    };
  }, [sheet, cameFrom, hasLedOn]);
}

function closeOffTheRest() {
  const top = sheets.at(-1);
  for (const element of document.body.children) {
    const lifeless = element instanceof HTMLElement && 'leaving' in element.dataset;
    if (element instanceof HTMLElement && !lifeless) element.inert = top !== undefined && element !== top;
  }
}
