/**
 * Long texts that couldn't be saved, each under the id of what it is about. Its author may have gone elsewhere by then,
 * and finds it there again.
 */
import { createDraftsByPlace } from './drafts-by-place.ts';
import type { DraftKind } from './kept-drafts.ts';

interface UnsavedText {
  text: string;
  /** What stood there when it was written. */
  over: string;
  hasFailed?: true;
}

export function createUnsavedTexts(name: string, { isFollowed }: Pick<DraftKind, 'isFollowed'> = {}) {
  const unsaved = createDraftsByPlace<UnsavedText>(name, {
    // A quit waits for what is on its way, and nobody would hear that it arrived. What has failed may fail again.
    toText: (written) => (written.hasFailed ? JSON.stringify(written) : undefined),
    fromText: (written) => JSON.parse(written),
  });
  /** These show already, and may be refused. */
  const onTheWay = new Set<UnsavedText>();

  const kind: DraftKind = {
    ...unsaved.kind,
    isFollowed,
    doubt() {
      for (const written of onTheWay) written.hasFailed = true;
    },
  };

  return {
    kind,
    forget: unsaved.forget,
    drop: unsaved.drop,

    /** Saves a text, and keeps it until it is saved. */
    async save(
      id: string,
      { text, over }: UnsavedText,
      send: (text: string) => Promise<boolean>,
    ): Promise<boolean> {
      const written = { over, ...unsaved.read(id), text };
      unsaved.write(id, written);
      onTheWay.add(written);
      const isSaved = text === over || (await send(text));
      onTheWay.delete(written);
      const latest = unsaved.read(id);
      if (latest !== written) {
        // Newer ones have taken its place, or the account is another.
        if (latest && isSaved) latest.over = text;
      } else if (isSaved) unsaved.drop(id);
      else unsaved.write(id, { ...written, hasFailed: true });
      return isSaved;
    },

    /** What a field begins with, if not with its value. What another device has written meanwhile stays. */
    left(id: string, value: string): string | undefined {
      const left = unsaved.read(id);
      if (left?.text === value) {
        if (!onTheWay.has(left)) unsaved.drop(id);
        return undefined;
      }
      if (!left || left.over === value) return left?.text;
      const both = `${value}\n\n${left.text}`.trim();
      unsaved.write(id, { text: both, over: value, hasFailed: true });
      return both;
    },
  };
}
