import { createDraftsByPlace } from '../../kit/page/drafts-by-place.ts';

const asIs = (word: string) => word;

/** New words that couldn't be saved, each under itself: the next new one begins with the first of them. */
export const {
  kind: unsavedWords,
  store: wordsLeft,
  write: leaveWord,
  drop: dropWord,
} = createDraftsByPlace<string>('vocabulary', { toText: asIs, fromText: asIs });
