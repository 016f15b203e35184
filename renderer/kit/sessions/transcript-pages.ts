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
  /** What was read is of an older transcript. */
  let isOld = false;

  const added = (pages: readonly TranscriptPage[], page: TranscriptPage) =>
    earlier ? [page, ...pages] : [...pages, page];

  function follow(first: TranscriptPage) {
    if (first.revision === revision) return;
    revision = first.revision;
    const { further } = paging.get();
    paging.set({ further, nextCursor: first.nextCursor, loading: false });
    isOld = further.length > 0;
    if (isOld) loadMore();
  }

  /** One page more. Old ones are all read again instead, and stay in sight until that is done. */
  async function loadMore() {
    const { further, nextCursor, loading } = paging.get();
    if (loading) return;
    const began = revision;
    paging.set({ further, nextCursor, loading: true });
    const outcome = await readFrom(nextCursor, further).catch((failure) => ({
      error: failureText(failure, t('ui.could-not-load-more')),
    }));
    if (revision !== began) return;
    if ('further' in outcome) isOld = false;
    paging.set({ further, nextCursor, loading: false, ...outcome });
  }

  async function readFrom(cursor: string | undefined, before: readonly TranscriptPage[]) {
    const [began, again] = [revision, isOld];
    // New rows move a chat's pages on: it is read as far back as it was, not as many pages.
    const topmost = (again && before[0]?.turns[0]?.position) || 0;
    const count = again ? before.length : before.length + 1;
    let further = again ? NO_PAGES : before;
    let nextCursor = cursor;
    while (nextCursor && (again && earlier ? Number(nextCursor) > topmost : further.length < count)) {
      const page = downTo(topmost, await readPage(nextCursor));
      if (page.revision !== began) return { outdated: true };
      further = added(further, page);
      nextCursor = page.nextCursor;
    }
    return { further, nextCursor };
  }

  return { paging, follow, loadMore };
}

/** Without the rows above a place in a chat. */
function downTo(topmost: number, page: TranscriptPage): TranscriptPage {
  const surplus = topmost - Number(page.nextCursor ?? 0);
  return surplus > 0 ? { ...page, turns: page.turns.slice(surplus), nextCursor: String(topmost) } : page;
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
