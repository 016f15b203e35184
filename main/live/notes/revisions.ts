/**
 * The last texts of a meeting's notes, and who wrote each. An editor sends its whole text with the revision that it
 * last heard of, and a fast typist is several revisions of their own ahead of that. Those are in the text already:
 * merging them in again would double what was typed. So only the changes of others are.
 */
import { mergeNotes } from '../notes-merge.ts';

const NOTES_HISTORY = 20;

export interface Revisions {
  /** 0 until the first save. */
  current: () => number;
  add: (text: string, editor: string | undefined) => void;
  /** An editor's text with what others changed since its revision. As it is, where that revision is unknown. */
  merged: (baseRev: number, text: string, editor: string) => string;
}

export function createRevisions(): Revisions {
  const history = new Map<number, { text: string; editor: string | undefined }>();
  let current = 0;

  return {
    current: () => current,
    add(text, editor) {
      history.set(++current, { text, editor });
      history.delete(current - NOTES_HISTORY);
    },
    merged(baseRev, text, editor) {
      let base = history.get(baseRev)?.text;
      if (base === undefined) return text;
      let result = text;
      for (const [rev, saved] of history) {
        if (rev <= baseRev) continue;
        const isOwn = saved.editor === editor;
        // What others did in a row is one change.
        if (!isOwn && rev < current && history.get(rev + 1)?.editor !== editor) continue;
        if (!isOwn) result = mergeNotes(base, saved.text, result);
        base = saved.text;
      }
      return result;
    },
  };
}
