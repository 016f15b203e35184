/**
 * What the user has written on cards and not sent yet. It stays until its card is decided: whoever looks something up
 * elsewhere comes back to their words, and never sends others.
 */
import { createStore, type Store } from '../../../kit/data/store.ts';
import { createDraftsByPlace } from '../../../kit/page/drafts-by-place.ts';
import type { Edits } from './approval-rules.ts';

export interface Writing {
  edits: Edits;
  /** The written answer. */
  words: string;
  /** A mail's texts are fields. */
  editing: boolean;
}

const written = createDraftsByPlace<Store<Writing>>('card', {
  toText(writing) {
    const { edits, ...rest } = writing.get();
    return JSON.stringify({ ...rest, edits: [...edits] });
  },
  fromText(text) {
    const { edits, ...rest } = JSON.parse(text);
    return createStore({ ...rest, edits: new Map(edits) });
  },
});

export const { kind: writtenCards, write: keepWriting, drop: dropWriting, forget: forgetWriting } = written;

export function writingOn(card: string): Store<Writing> {
  return written.read(card) ?? createStore<Writing>({ edits: new Map(), words: '', editing: false });
}
