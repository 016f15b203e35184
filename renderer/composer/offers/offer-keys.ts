import type { KeyboardEvent } from 'react';

interface OfferActions {
  move: (step: 1 | -1) => void;
  pick: () => void;
  dismiss: () => void;
}

/** The keys of a list that opens over the field while the caret stays in it. Answers whether the key was one of them. */
export function pressInOffers(event: KeyboardEvent, { move, pick, dismiss }: OfferActions): boolean {
  // An input method has its own list, and the same keys for it.
  if (event.nativeEvent.isComposing) return false;
  const { key, shiftKey } = event;
  if (key === 'ArrowDown') move(1);
  else if (key === 'ArrowUp') move(-1);
  else if (key === 'Tab' || (key === 'Enter' && !shiftKey)) pick();
  else if (key === 'Escape') dismiss();
  else return false;
  event.preventDefault();
  event.stopPropagation();
  return true;
}
