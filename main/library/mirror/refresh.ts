/** How any list is pulled: one pull at a time, the mark never ahead of its rows, and a notice only for news. */
import { filledText, readAll } from '../../base/values/stored-values.ts';
import { compareTexts } from '../../base/values/text.ts';
import type { ReadRecord } from './kept-records.ts';
import type { ListMirror, MirroredRow } from './list-mirror.ts';
import { announce, assertCurrent, inSlices, type LibraryScope, letOthersWork } from './scope.ts';
import { inTurn } from './writes.ts';

export interface Pulled<Row> {
  changed: Row[];
  removed?: string[];
  /** The next pull's mark. */
  since: string;
  /** Asked as each row is stored: something newer may have become known since it was fetched. */
  keep?: (row: Row) => boolean;
  /** What else the pull brought, once its rows are in. */
  afterwards?: (kept: Row[]) => void | Promise<void>;
}

export type Pull<Row> = (scope: LibraryScope, since: string) => Promise<Pulled<Row>>;

/** A few milliseconds of writing. */
export const ROWS_IN_A_WRITE = 200;

/** Joins the pull that runs, or starts one. */
export function refresh<Row extends MirroredRow>(
  scope: LibraryScope,
  list: ListMirror<Row>,
  pull: Pull<Row>,
): Promise<void> {
  async function run(): Promise<void> {
    await list.load();
    assertCurrent(scope);
    const pulled = await scope.deps.trace('sync', () => pull(scope, list.since()), { kind: list.kind });
    assertCurrent(scope);
    await apply(scope, list, pulled);
  }

  // A pull of the files names all that there are, so it must not cross a delete or a rename.
  list.syncing ??= (list.kind === 'files' ? inTurn(scope, list, run) : run()).finally(() => {
    list.syncing = undefined;
  });
  return list.syncing;
}

/** A large pull takes several writes. The mark comes last: one that is cut short is simply pulled again. */
async function apply<Row extends MirroredRow>(
  scope: LibraryScope,
  list: ListMirror<Row>,
  { changed, removed = [], since, keep, afterwards }: Pulled<Row>,
): Promise<void> {
  if (changed.length > ROWS_IN_A_WRITE) await letOthersWork(scope);
  // In the store's own order each write touches a few pages of the file, and not one for every row.
  const inOrder = changed.toSorted((one, other) => compareTexts(one.id, other.id));
  const kept: Row[] = [];
  let hasNews = false;
  try {
    await inSlices(scope, inOrder, ROWS_IN_A_WRITE, (slice) => {
      const rows = keep ? slice.filter(keep) : slice;
      hasNews = list.save(rows) || hasNews;
      kept.push(...rows);
    });
    assertCurrent(scope);
    hasNews = list.save([], removed, since) || hasNews;
    list.synced = true;
  } finally {
    if (hasNews) announce(scope, { kind: list.kind });
  }
  await afterwards?.(kept);
}

/** A damaged row costs that row. An answer without its rows fails: its mark would pass over them for good. */
export function answeredRows<Row>(rows: unknown, read: ReadRecord<Row>): Row[] {
  if (!Array.isArray(rows)) throw new Error('Invalid sync answer.');
  return readAll(rows, read);
}

export function answeredMark(value: unknown): string {
  const mark = filledText(value);
  if (!mark) throw new Error('Invalid sync mark.');
  return mark;
}

/** The pages of one pull, one after another. A cursor that comes again would go round for ever. */
export async function* pagesOf<Page extends { nextCursor?: string }>(
  scope: LibraryScope,
  ask: (cursor: string | undefined) => Promise<Page>,
  stuck: string,
): AsyncGenerator<Page> {
  const followed = new Set<string>();
  let cursor: string | undefined;
  do {
    const page = await ask(cursor);
    assertCurrent(scope);
    yield page;
    cursor = filledText(page.nextCursor);
    if (cursor && followed.has(cursor)) throw new Error(stuck);
    if (cursor) followed.add(cursor);
  } while (cursor);
}
