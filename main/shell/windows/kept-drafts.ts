/**
 * What is written in each main window and not said yet, by its place there: the message box of a chat, the notes of a
 * session. Pages tell of every change, so a draft outlives its page, its process and the application. It lies in the
 * account's own encrypted store, and goes with the account. Only where the sign-in ends by itself does it wait in the
 * outbox for whoever signs in again.
 */
import { KEPT_DRAFTS } from '../../account/stores/local-data.ts';
import type { LocalStore, StoredValue } from '../../account/stores/local-store.ts';

type DraftStore = Pick<LocalStore, 'records' | 'saveRecords'>;

type KeptDraft = [place: string, draft: string];

export interface KeptDraftsDeps {
  openStore: () => Promise<DraftStore>;
  /** Outlasts a sign-in. */
  openOutbox?: () => Promise<DraftStore>;
  windows: {
    /** The name that a window has also after a restart. */
    keyOf: (contentsId: number) => string | undefined;
    keys: () => string[];
  };
}

export function createKeptDrafts({ openStore, openOutbox, windows }: KeptDraftsDeps) {
  /** The account may change during each of these waits, and its drafts go to nobody else. */
  async function ofOneAccount(): Promise<{ store: DraftStore; outbox?: DraftStore }> {
    const store = await openStore();
    const outbox = await openOutbox?.().catch(() => undefined);
    return (await openStore()) === store ? { store, outbox } : ofOneAccount();
  }

  /** A window that was closed leaves its drafts to the next that asks, where that has room for them. */
  function takeOver(store: DraftStore, own: string): KeptDraft[] {
    const taken: KeptDraft[] = [];
    const drafts = store.records(KEPT_DRAFTS);
    for (const [id, draft] of drafts) {
      const { window, place } = partsOf(id);
      const ownId = idOf(own, place);
      if (windows.keys().includes(window) || drafts.has(ownId)) continue;
      store.saveRecords(KEPT_DRAFTS, [{ id: ownId, value: draft }], [id]);
      drafts.set(ownId, draft);
      taken.push([place, String(draft)]);
    }
    return taken;
  }

  return {
    async setAside(): Promise<void> {
      const { store, outbox } = await ofOneAccount();
      if (outbox) move(store, outbox);
    },

    async read(contentsId: number): Promise<KeptDraft[]> {
      const { store, outbox } = await ofOneAccount();
      if (outbox) move(outbox, store);
      const own = windows.keyOf(contentsId);
      if (own === undefined) return [];
      takeOver(store, own);
      return Array.from(store.records(KEPT_DRAFTS), ([id, draft]) => ({ ...partsOf(id), draft }))
        .filter(({ window }) => window === own)
        .map(({ place, draft }) => [place, String(draft)]);
    },

    /** Those of windows that have been closed since. */
    async takeLeft(contentsId: number): Promise<KeptDraft[]> {
      const store = await openStore();
      const own = windows.keyOf(contentsId);
      return own === undefined ? [] : takeOver(store, own);
    },

    async keep(contentsId: number, place: string, draft: string | null): Promise<void> {
      const own = windows.keyOf(contentsId);
      if (own === undefined) return;
      const id = idOf(own, place);
      const store = await openStore();
      if (draft === null) store.saveRecords(KEPT_DRAFTS, [], [id]);
      else store.saveRecords(KEPT_DRAFTS, [{ id, value: draft }]);
    },
  };
}

/** None stays in both, so that one which is sent by then doesn't come back. */
function move(from: DraftStore, to: DraftStore): void {
  const drafts: StoredValue[] = Array.from(from.records(KEPT_DRAFTS), ([id, value]) => ({ id, value }));
  if (drafts.length === 0) return;
  to.saveRecords(KEPT_DRAFTS, drafts);
  from.saveRecords(
    KEPT_DRAFTS,
    [],
    drafts.map(({ id }) => id),
  );
}

/** The keys of windows have no blanks. */
const idOf = (window: string, place: string) => `${window} ${place}`;
const partsOf = (id: string) => ({
  window: id.slice(0, id.indexOf(' ')),
  place: id.slice(id.indexOf(' ') + 1),
});
