/** The writes that the product counts: completing a to-do, and deleting one. */
import { instantOf } from '../../../main/base/values/instants.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import type { ProductObservation } from '../../../main/shell/analytics/page-events.ts';
import { productReporter } from '../../kit/data/product-reporter.ts';
import { overdue } from '../model/due.ts';

type Api = Pick<BridgeObject, 'library' | 'coreUsage' | 'productAnalytics'>;
/**
 * Picks the properties of one event out of the union by its name, so facts that don't fit the
 * event fail to compile.
 */
type Facts<Name extends ProductObservation['event']> = Extract<
  ProductObservation,
  { event: Name }
>['properties'];

type CommonFacts = Facts<'inbox.item_completed'>;
type DeletionFacts = Facts<'inbox.item_dismissed'>;

/** `row` is the to-do as it is listed, where it is. */
export async function setTodoDone(
  api: Api,
  row: LibraryTodo | undefined,
  id: string,
  done: boolean,
): Promise<void> {
  // Taken before the write, which changes the row.
  const facts = row && done && row.state !== 'done' ? commonFacts(row) : undefined;
  await api.library.setTodoDone(id, done);
  // Reached only once the write has resolved, as a rejection leaves the function before this.
  // Reopening, a missing row and a row that was done already leave `facts` undefined, so they are
  // written but not reported.
  if (facts) productReporter(api)({ event: 'inbox.item_completed', properties: facts });
}

/** `together` is the number of to-dos that are deleted in one go. */
export async function deleteTodo(
  api: Api,
  row: LibraryTodo | undefined,
  id: string,
  together = 1,
): Promise<void> {
  // Without a row the deletion still goes ahead, only unreported.
  const facts = row && deletionFacts(row, together);
  await api.library.deleteTodo(id);
  if (facts) productReporter(api)({ event: 'inbox.item_dismissed', properties: facts });
}

const TYPES = ['todo', 'ask', 'flag', 'proposal', 'automation', 'share'] as const;
const ORIGINS = ['summary', 'reextract', 'routed', 'automation', 'manual', 'tool'] as const;

function commonFacts({ type = 'todo', state }: LibraryTodo): CommonFacts {
  return {
    type: TYPES.find((known) => known === type) ?? 'other',
    was_running: state === 'working' || state === 'waiting',
    operation_id: crypto.randomUUID(),
  };
}

function deletionFacts(row: LibraryTodo, together: number): DeletionFacts {
  // One instant serves both the age and the overdue check, so the two can't disagree.
  const now = new Date();
  const created = instantOf(row.createdAt);
  // Where `createdAt` gives no instant, `false` is spread, which adds nothing, and `age_bucket` is
  // left out.
  return {
    ...commonFacts(row),
    origin: ORIGINS.find((known) => known === row.extractedBy) ?? 'unknown',
    ...(created !== undefined && { age_bucket: ageBucket(now.getTime() - created) }),
    overdue: overdue(row, now),
    had_due: row.due !== undefined,
    batch_size: together,
  };
}

const DAY_MS = 24 * 60 * 60 * 1000;

/**
 * A limit belongs to the bucket above it: exactly 7 days is '7_30d', exactly 30 days is 'gte_30d'.
 * A creation time in the future gives a negative age and lands in 'lt_1d'.
 */
function ageBucket(age: number): DeletionFacts['age_bucket'] {
  if (age < DAY_MS) return 'lt_1d';
  if (age < 7 * DAY_MS) return '1_7d';
  return age < 30 * DAY_MS ? '7_30d' : 'gte_30d';
}
