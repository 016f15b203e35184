/**
 * What the user wrote into the notes of a session, until the notes themselves say the same. It outlives the screen:
 * words that couldn't be saved are still there when the user comes back to them.
 */
import { createStore, useStore } from '../../kit/data/store.ts';

export interface OwnDraft {
  text: string;
  /** What the notes said when it was written. */
  over: string;
  state: 'saving' | 'saved' | 'failed';
}

const drafts = createStore<ReadonlyMap<string, OwnDraft>>(new Map());

export function useOwnDraft(sessionId: string): OwnDraft | undefined {
  return useStore(drafts).get(sessionId);
}

export function ownDraftOf(sessionId: string): OwnDraft | undefined {
  return drafts.get().get(sessionId);
}

export async function saveOwnDraft(
  sessionId: string,
  written: Pick<OwnDraft, 'text' | 'over'>,
  save: (text: string) => Promise<void>,
) {
  const draft: OwnDraft = { ...written, state: 'saving' };
  keep(sessionId, draft);
  const state = await save(written.text).then(
    () => 'saved' as const,
    () => 'failed' as const,
  );
  // Newer words have taken its place, or the account is another.
  if (ownDraftOf(sessionId) === draft) keep(sessionId, { ...draft, state });
}

export function dropOwnDraft(sessionId: string) {
  const rest = new Map(drafts.get());
  if (rest.delete(sessionId)) drafts.set(rest);
}

export function forgetOwnDrafts() {
  drafts.set(new Map());
}

function keep(sessionId: string, draft: OwnDraft) {
  drafts.set(new Map(drafts.get()).set(sessionId, draft));
}
