/**
 * The last texts of a meeting's notes, and who wrote each. An editor sends its whole text with the revision that it
 * last heard of, and a fast typist is several revisions of their own ahead of that. Those are in the text already:
 * merging them in again would double what was typed. So only the changes of others are.
 */
import { mergeNotes } from '../notes-merge.ts';
import { MAX_NOTES } from '../panel/panel-messages.ts';

/** So many revisions of the longest notes are kept, and thousands of ordinary ones: a typist makes several a second. */
const NOTES_HISTORY = 20;
const HISTORY_CHARACTERS = NOTES_HISTORY * MAX_NOTES;

export interface Revisions {
  /** No editor: the text comes from elsewhere, as from an earlier meeting. */
  add: (rev: number, text: string, editor?: string) => void;
  /** An editor's text with what others changed since its revision. As it is, where that revision is unknown. */
  merged: (baseRev: number, text: string, editor: string) => string;
}

export function createRevisions(): Revisions {
  const notesHistory = new Map<number, { text: string; editor: string | undefined }>();
  let characters = 0;

  return {
    add(rev, text, editor) {
      notesHistory.set(rev, { text, editor });
      characters += text.length;
      for (const [oldestRev, oldest] of notesHistory) {
        if (characters <= HISTORY_CHARACTERS || notesHistory.size <= NOTES_HISTORY) return;
        notesHistory.delete(oldestRev);
        characters -= oldest.text.length;
      }
    },
    merged(baseRev, text, editor) {
      let base = notesHistory.get(baseRev)?.text;
      if (base === undefined) return text;
      let result = text;
      // One by one: a change at the top and a quote at the end, taken as one, would overlap everything between.
      for (const [rev, saved] of notesHistory) {
        if (rev <= baseRev) continue;
        if (saved.editor !== editor) result = mergeNotes(base, saved.text, result);
        base = saved.text;
      }
      return result;
    },
  };
}
