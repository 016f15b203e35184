/**
 * Long texts that aren't saved yet, each under the id of what it is about. Its author may have gone elsewhere when it is
 * refused, and finds it there again.
 */
import { jsonOf } from '../../../main/base/values/json.ts';
import { recordOf, textOf } from '../../../main/base/values/stored-values.ts';
import { sameAccountCheck } from '../data/same-account.ts';
import { useStore } from '../data/store.ts';
import { createDraftsByPlace } from './drafts-by-place.ts';

export interface UnsavedText {
  text: string;
  /** What stood there when it was written. Earlier versions didn't keep it of every text. */
  over?: string;
  /** None while it is written, and of one that an earlier page has left. A saved one may not show yet. */
  state?: 'saving' | 'refused' | 'saved';
}

export function createUnsavedTexts(name: string) {
  const unsaved = createDraftsByPlace<UnsavedText>(name, {
    toText: ({ text, over, state }) => (state === 'saved' ? undefined : JSON.stringify({ text, over })),
    fromText(kept) {
      const { text, over } = recordOf(jsonOf(kept));
      return { text: textOf(text) ?? kept, over: textOf(over) };
    },
  });

  function unsavedAt(id: string): UnsavedText | undefined {
    const written = unsaved.read(id);
    return written?.state === 'saved' ? undefined : written;
  }

  return {
    kind: unsaved.kind,
    forget: unsaved.forget,
    drop: unsaved.drop,
    write: unsaved.write,
    use: (id: string) => useStore(unsaved.store).get(id),

    /** Saves a text, and keeps it until it is saved. */
    async save(
      id: string,
      { text, over }: Required<Pick<UnsavedText, 'text' | 'over'>>,
      send: (text: string) => Promise<boolean>,
    ): Promise<boolean> {
      const isSameAccount = sameAccountCheck();
      const before = unsavedAt(id);
      const written: UnsavedText = { over, ...before, text, state: 'saving' };
      unsaved.write(id, written);
      // Whoever takes back what was refused leaves what stands there. Of any other text it may not show yet that it came.
      const isTakenBack = before && before.state !== 'saving' && before.text !== text && text === over;
      const isSaved = isTakenBack || (await send(text));
      const latest = isSameAccount() ? unsaved.read(id) : undefined;
      if (latest === written) unsaved.write(id, { ...written, state: isSaved ? 'saved' : 'refused' });
      // Newer ones have taken its place.
      else if (latest && isSaved) latest.over = text;
      return isSaved;
    },

    /** What a field begins with, if not with its value. What another device has written meanwhile stays. */
    left(id: string, value: string): string | undefined {
      const left = unsavedAt(id);
      if (left?.text === value) {
        if (left.state !== 'saving') unsaved.drop(id);
        return undefined;
      }
      if (!left || (left.over ?? value) === value) return left?.text;
      const both = `${value}\n\n${left.text}`.trim();
      unsaved.write(id, { text: both, over: value });
      return both;
    },
  };
}
