import { useState } from 'react';
import { isWriting } from './writing.ts';

/**
 * Whether something that is gone stays on the page, since somebody was writing in it: their next words would go nowhere,
 * and they couldn't take along those that are there. Once it has stayed, it does until its place is left.
 */
export function useStaysForWords(isGone: boolean): boolean {
  const [stays, setStays] = useState<boolean>();
  if (!isGone) {
    if (stays !== undefined) setStays(undefined);
    return false;
  }
  if (stays !== undefined) return stays;
  const isAmidWords = isWriting();
  setStays(isAmidWords);
  return isAmidWords;
}
