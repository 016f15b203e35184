/** The pages of a transcript that were read after its first one. Pages of different revisions don't fit together. */
import type { TranscriptPage, TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';
import { failureText } from '../data/failure-text.ts';
import { createStore } from '../data/store.ts';
import { withKnownParts } from '../data/unchanged-parts.ts';
import { t } from '../translator.ts';

interface Paging {
  /** In the order of the transcript. */
  further: readonly TranscriptPage[];
  nextCursor?: string;
  loading: boolean;
  error?: string;
  /** The transcript has changed: until the new first page comes, no page fits. */
  outdated?: boolean;
}

const NO_PAGES: readonly TranscriptPage[] = [];

export function createTranscriptPages(
  readPage: (cursor: string) => Promise<TranscriptPage>,
  earlier: boolean,
) {
  const paging = createStore<Paging>({ further: NO_PAGES, loading: false });
  let revision: string | undefined;

  const added = (pages: readonly TranscriptPage[], page: TranscriptPage) =>
    earlier ? [page, ...pages] : [...pages, page];

  function follow(first: TranscriptPage) {
    if (first.revision === revision) return;
    revision = first.revision;
    const { further } = paging.get();
    paging.set({ further, nextCursor: first.nextCursor, loading: further.length > 0 });
    if (further.length > 0) readAgain(first, further.length);
  }

  /** The pages read before stay in sight meanwhile. Where that fails, the first page stands alone. */
  async function readAgain(first: TranscriptPage, count: number) {
    let further = NO_PAGES;
    let { nextCursor } = first;
    while (nextCursor !== undefined && further.length < count) {
      const page: TranscriptPage | undefined = await readPage(nextCursor).catch(() => undefined);
      if (revision !== first.revision) return;
      if (page?.revision !== revision)
        return paging.set({ further: NO_PAGES, nextCursor: first.nextCursor, loading: false });
      further = added(further, page);
      nextCursor = page.nextCursor;
    }
    paging.set({ further, nextCursor, loading: false });
  }

  async function loadMore() {
    const { further, nextCursor, loading } = paging.get();
    if (loading || nextCursor === undefined) return;
    const began = revision;
    paging.set({ further, nextCursor, loading: true });
    const outcome = await readPage(nextCursor).then(
      (page) =>
        page.revision === began
          ? { further: added(further, page), nextCursor: page.nextCursor }
          : { outdated: true },
      (failure) => ({ error: failureText(failure, t('ui.could-not-load-more')) }),
    );
    if (revision === began) paging.set({ further, nextCursor, loading: false, ...outcome });
  }

  return { paging, follow, loadMore };
}

/**
 * All pages as one list. A chat's first page holds its newest rows, so every new row moves the others along: they are
 * known again by their places in the chat, and those that slid out of it stay until they are read again, so that
 * nothing moves above what is being read.
 */
export function joinedTurns(
  first: TranscriptPage,
  further: readonly TranscriptPage[],
  before: readonly TranscriptTurn[],
  earlier: boolean,
): TranscriptTurn[] {
  const others = further.flatMap(({ turns }) => turns);
  const areCurrent = further.length > 0 && further.every(({ revision }) => revision === first.revision);
  const most = further.length > 0 ? Number.POSITIVE_INFINITY : MOST_SLID_OUT;
  const above = areCurrent ? others : rowsAbove(first, before).slice(-most);
  const turns = earlier ? [...above, ...first.turns] : [...first.turns, ...others];
  const known = new Map(before.map((turn, index) => [turn.position ?? index, turn]));
  return turns.map((turn, index) => withKnownParts(known.get(turn.position ?? index), turn));
}

/** A window may show one chat for weeks, and each drawn row takes some 70 KB. Whoever has read on above keeps it all. */
const MOST_SLID_OUT = 1000;

/** The known rows above the first page; none where so much is new that some would be missing in between. */
function rowsAbove({ turns }: TranscriptPage, before: readonly TranscriptTurn[]): readonly TranscriptTurn[] {
  const start = turns[0]?.position ?? 0;
  return before.slice(0, before.findLastIndex(({ position }) => position === start - 1) + 1);
}
