/** Instructions that are being written: up to 2,000 characters, and somebody may look something up amid them. */
import { useStore } from '../../../kit/data/store.ts';
import { createDraftsByPlace } from '../../../kit/page/drafts-by-place.ts';

const unsaved = createDraftsByPlace<string>('instructions', {
  toText: (text) => text,
  fromText: (text) => text,
});

export const { kind: unsavedInstructions, write: writeInstructions } = unsaved;

export function useUnsavedInstructions(card: string): string | undefined {
  return useStore(unsaved.store).get(card);
}

/** They were given up, or this text of them is saved: what has been written since then stays. */
export function dropInstructions(card: string, saved = unsaved.read(card)) {
  if (unsaved.read(card) === saved) unsaved.drop(card);
}

/** Saves a text, and keeps it until it is saved: its author may have left the page by the time it is refused. */
export async function saveInstructions(card: string, text: string, save: () => Promise<boolean>) {
  writeInstructions(card, text);
  if (await save()) dropInstructions(card, text);
}
