/**
 * Notes about somebody that couldn't be saved. Their author may have left the page by then, and finds them there again.
 */
import { createDraftsByPlace } from '../../../kit/page/drafts-by-place.ts';

interface UnsavedNotes {
  text: string;
  /** What the notes said when it was written. */
  over: string;
  hasFailed?: true;
}

const unsaved = createDraftsByPlace<UnsavedNotes>('person-notes', {
  // A quit waits for what is on its way, and nobody would hear that it arrived.
  toText: (notes) => (notes.hasFailed ? JSON.stringify(notes) : undefined),
  fromText: (written) => JSON.parse(written),
});

export const { kind: unsavedPersonNotes, forget: forgetPersonNotes, drop: dropPersonNotes } = unsaved;

/** Saves a text, and keeps it until it is saved. */
export async function savePersonNotes(
  personId: string,
  { text, over }: UnsavedNotes,
  save: (text: string) => Promise<boolean>,
): Promise<boolean> {
  const notes = { text, over: unsaved.read(personId)?.over ?? over };
  unsaved.write(personId, notes);
  const isSaved = text === over || (await save(text));
  const latest = unsaved.read(personId);
  if (latest !== notes) {
    // Newer ones have taken their place, or the account is another.
    if (latest && isSaved) latest.over = text;
  } else if (isSaved) unsaved.drop(personId);
  else unsaved.write(personId, { ...notes, hasFailed: true });
  return isSaved;
}

/** What the field begins with, if not with the notes themselves. What another device has written meanwhile stays. */
export function leftPersonNotes(personId: string, value: string): string | undefined {
  const left = unsaved.read(personId);
  if (left?.text === value) {
    unsaved.drop(personId);
    return undefined;
  }
  if (!left || left.over === value) return left?.text;
  const both = `${value}\n\n${left.text}`.trim();
  unsaved.write(personId, { text: both, over: value, hasFailed: true });
  return both;
}
