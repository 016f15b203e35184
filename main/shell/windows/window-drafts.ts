/**
 * What is written in each main window and not said yet, by its place there: the message box of a chat, the notes of a
 * session. Pages tell of every change, so a draft outlives its page, its process and the application. It lies in the
 * account's own encrypted store, and goes with the account. Only where the sign-in ends by itself does it wait in the
 * outbox for whoever signs in again.
 */
import { KEPT_DRAFTS, KEPT_PICTURES } from '../../account/stores/local-data.ts';
import type { LocalStore, StoredValue } from '../../account/stores/local-store.ts';
import { jsonOf } from '../../base/values/json.ts';
import { recordOf } from '../../base/values/stored-values.ts';

type DraftStore = Pick<LocalStore, 'records' | 'record' | 'saveRecords'>;

type KeptDraft = [place: string, draft: string];

/** The place of a pasted picture. It is the same in every window, and stands in the draft that has the picture. */
const PICTURES = /picture:[\da-f-]{36}/g;

export interface WindowDraftsDeps {
  openStore: () => Promise<DraftStore>;
  /** Outlasts a sign-in. */
  openOutbox?: () => Promise<DraftStore>;
  windows: {
    /** The name that a window has also after a restart. */
    keyOf: (contentsId: number) => string | undefined;
    keys: () => string[];
  };
}

export function createWindowDrafts({ openStore, openOutbox, windows }: WindowDraftsDeps) {
  /** Whose pictures without a draft are gone: a crash may have come between the two. */
  let cleared: DraftStore | undefined;

  /** The account may change during each of these waits, and its drafts go to nobody else. */
  async function ofOneAccount(): Promise<{ store: DraftStore; outbox?: DraftStore }> {
    const store = await openStore();
    const outbox = await openOutbox?.().catch(() => undefined);
    return (await openStore()) === store ? { store, outbox } : ofOneAccount();
  }

  const isClosed = (window: string) => !windows.keys().includes(window);

  /** Of windows that have been closed, where this one has kept nothing. */
  function leftFor(store: DraftStore, own: string): KeptDraft[] {
    const drafts = store.records(KEPT_DRAFTS);
    const left = new Map<string, string>();
    for (const [id, draft] of drafts) {
      const { window, place } = partsOf(id);
      if (isClosed(window) && !drafts.has(idOf(own, place)) && !left.has(place))
        left.set(place, String(draft));
    }
    return [...left];
  }

  /** What the window has kept there itself by now is newer. */
  function takeOver(store: DraftStore, own: string, [place, draft]: KeptDraft): void {
    const drafts = store.records(KEPT_DRAFTS);
    const ownId = idOf(own, place);
    for (const [id, value] of drafts) {
      const from = partsOf(id);
      if (value !== draft || from.place !== place || !isClosed(from.window)) continue;
      store.saveRecords(KEPT_DRAFTS, drafts.has(ownId) ? [] : [{ id: ownId, value }], [id]);
      return;
    }
  }

  return {
    async setAside(): Promise<void> {
      const { store, outbox } = await ofOneAccount();
      if (outbox) move(store, outbox);
    },

    async read(contentsId: number): Promise<KeptDraft[]> {
      const { store, outbox } = await ofOneAccount();
      if (outbox) move(outbox, store);
      // Later, a draft may still be on its way behind its picture.
      if (cleared !== store) sparingWords(() => clearPictures(store));
      cleared = store;
      const own = windows.keyOf(contentsId);
      if (own === undefined) return [];
      for (const left of leftFor(store, own)) takeOver(store, own, left);
      const drafts = Array.from(store.records(KEPT_DRAFTS), ([id, draft]) => ({ ...partsOf(id), draft }))
        .filter(({ window }) => window === own)
        .map(({ place, draft }): KeptDraft => [place, String(draft)]);
      return withPictures(store, drafts);
    },

    async left(contentsId: number): Promise<KeptDraft[]> {
      const store = await openStore();
      const own = windows.keyOf(contentsId);
      return own === undefined ? [] : withPictures(store, leftFor(store, own));
    },

    /** The page goes on with it. Until then it is nobody's, since more may stand on a page than it keeps. */
    async takeOver(contentsId: number, place: string, draft: string): Promise<void> {
      const store = await openStore();
      const own = windows.keyOf(contentsId);
      if (own !== undefined) takeOver(store, own, [place, draft]);
    },

    async keep(contentsId: number, place: string, draft: string | null): Promise<void> {
      const own = windows.keyOf(contentsId);
      if (own === undefined) return;
      const [kind, id] = place.match(PICTURES) ? [KEPT_PICTURES, place] : [KEPT_DRAFTS, idOf(own, place)];
      const store = await openStore();
      if (draft === null) store.saveRecords(kind, [], [id]);
      else store.saveRecords(kind, [{ id, value: draft }]);
    },

    /**
     * The back end has this text. Its page may have gone before it heard so, and the next one must not bring it back. What
     * is new has no place of its own there yet: then `place` is that of its kind.
     */
    async letGo(place: string, text: unknown): Promise<void> {
      const store = await openStore();
      for (const [id, draft] of store.records(KEPT_DRAFTS))
        if (partsOf(id).place.startsWith(place) && recordOf(jsonOf(String(draft))).text === text)
          store.saveRecords(KEPT_DRAFTS, [], [id]);
    },
  };
}

function move(from: DraftStore, to: DraftStore): void {
  moveKind(KEPT_DRAFTS, from, to);
  sparingWords(() => moveKind(KEPT_PICTURES, from, to));
}

/** None stays in both, so that one which is sent by then doesn't come back. */
function moveKind(kind: string, from: DraftStore, to: DraftStore): void {
  const drafts: StoredValue[] = Array.from(from.records(kind), ([id, value]) => ({ id, value }));
  if (drafts.length === 0) return;
  to.saveRecords(kind, drafts);
  from.saveRecords(
    kind,
    [],
    drafts.map(({ id }) => id),
  );
}

/** A picture that finds no room, or can't be read any more, costs none of the words around it. */
function sparingWords<Result>(work: () => Result): Result | undefined {
  try {
    return work();
  } catch (failure) {
    console.error('[drafts] a pasted picture is left behind:', failure);
    return undefined;
  }
}

function withPictures(store: DraftStore, drafts: KeptDraft[]): KeptDraft[] {
  const named = new Set(drafts.flatMap(([, draft]) => draft.match(PICTURES) ?? []));
  const pictures = [...named].flatMap((place): KeptDraft[] => {
    const bytes = sparingWords(() => store.record(KEPT_PICTURES, place));
    return bytes ? [[place, String(bytes)]] : [];
  });
  return [...drafts, ...pictures];
}

function clearPictures(store: DraftStore): void {
  const drafts = [...store.records(KEPT_DRAFTS).values()].join('\n');
  const left = [...store.records(KEPT_PICTURES).keys()].filter((place) => !drafts.includes(place));
  store.saveRecords(KEPT_PICTURES, [], left);
}

/** The keys of windows have no blanks. */
const idOf = (window: string, place: string) => `${window} ${place}`;
const partsOf = (id: string) => ({
  window: id.slice(0, id.indexOf(' ')),
  place: id.slice(id.indexOf(' ') + 1),
});
