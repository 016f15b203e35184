import { createUnsavedTexts, type UnsavedText } from '../../kit/page/unsaved-texts.ts';

/** By session. */
export const {
  kind: unsavedOwnNotes,
  drop: dropOwnNotes,
  save: saveOwnNotes,
  use: useUnsavedOwnNotes,
} = createUnsavedTexts('own-notes');

/** Whether the notes of the session tell what became of it, so that they are shown in its place. */
export function isSaid({ state, text, over }: UnsavedText, notes: string): boolean {
  return state ? state === 'saved' && over !== notes : text.trim() === notes.trim();
}
