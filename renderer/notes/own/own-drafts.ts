/**
 * What the user wrote into the notes of a session, until the notes themselves say the same. It outlives the screen,
 * and the application: words that couldn't be saved are still there when the user comes back to them.
 */
import { useStore } from '../../kit/data/store.ts';
import { createDraftsByPlace } from '../../kit/page/drafts-by-place.ts';

export interface OwnDraft {
  text: string;
  /** What the notes said when it was written. */
  over: string;
  /** Of one that an earlier page left, nobody heard whether it was saved. */
  state: 'saving' | 'saved' | 'failed' | 'left';
}

const drafts = createDraftsByPlace<OwnDraft>('own-notes', {
  toText: ({ text, over, state }) => (state === 'saved' ? undefined : JSON.stringify({ text, over })),
  fromText: (written) => ({ ...JSON.parse(written), state: 'left' }),
});

export const { kind: unsavedNotes, read: ownDraftOf, drop: dropOwnDraft, forget: forgetOwnDrafts } = drafts;

export function useOwnDraft(sessionId: string): OwnDraft | undefined {
  return useStore(drafts.store).get(sessionId);
}

/** Whether the notes of the session tell what became of it, so that they are shown in its place. */
export function isSaid({ state, text, over }: OwnDraft, saved: string): boolean {
  return state === 'left' ? text.trim() === saved.trim() : state === 'saved' && over !== saved;
}

export async function saveOwnDraft(
  sessionId: string,
  written: Pick<OwnDraft, 'text' | 'over'>,
  save: (text: string) => Promise<void>,
) {
  const draft: OwnDraft = { ...written, state: 'saving' };
  drafts.write(sessionId, draft);
  const state = await save(written.text).then(
    () => 'saved' as const,
    () => 'failed' as const,
  );
  // Newer words have taken its place, or the account is another.
  if (ownDraftOf(sessionId) === draft) drafts.write(sessionId, { ...draft, state });
}
