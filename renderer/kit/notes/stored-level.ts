import { DEFAULT_NOTE_LEVEL, isNoteLevel, type NoteLevel } from './note-levels.ts';

const KEY = 'noriva.noteLevel';

/** The level that the user chose last, for the next summary. */
export function storedLevel(): NoteLevel {
  try {
    const stored = localStorage.getItem(KEY);
    return isNoteLevel(stored) ? stored : DEFAULT_NOTE_LEVEL;
  } catch {
    return DEFAULT_NOTE_LEVEL;
  }
}

export function rememberLevel(level: NoteLevel) {
  try {
    localStorage.setItem(KEY, level);
  } catch {
    // The choice holds for the summary that is open.
  }
}
