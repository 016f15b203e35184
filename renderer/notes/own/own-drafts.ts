/**
 * What the user wrote into the notes of a session, until the notes themselves say the same. It outlives the screen,
 * and the application: words that couldn't be saved are still there when the user comes back to them.
 */
import { createStore, useStore } from '../../kit/data/store.ts';
import type { DraftKind } from '../../kit/page/kept-drafts.ts';

export interface OwnDraft {
  text: string;
  /** What the notes said when it was written. */
  over: string;
  /** Of one that an earlier page left, nobody heard whether it was saved. */
  state: 'saving' | 'saved' | 'failed' | 'left';
}

const drafts = createStore<ReadonlyMap<string, OwnDraft>>(new Map());

export const unsavedNotes: DraftKind = {
  name: 'own-notes',
  subscribe: drafts.subscribe,
  *written() {
    for (const [sessionId, { text, over, state }] of drafts.get()) {
      if (state !== 'saved') yield [sessionId, JSON.stringify({ text, over })];
    }
  },
  has: (sessionId) => drafts.get().has(sessionId),
  restore: (sessionId, written) => keep(sessionId, { ...JSON.parse(written), state: 'left' }),
};

export function useOwnDraft(sessionId: string): OwnDraft | undefined {
  return useStore(drafts).get(sessionId);
}

export function ownDraftOf(sessionId: string): OwnDraft | undefined {
  return drafts.get().get(sessionId);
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
