/** How a change of sessions, tags or files shows at once and is taken back when the back end won't have it. */
import { announceNames, titleOf } from '../sessions/session-rows.ts';
import type { ListMirror, MirroredRow } from './list-mirror.ts';
import { announce, assertCurrent, type LibraryScope } from './scope.ts';

/** Sends behind the list's earlier writes. Neither the request nor its answer outlives the sign-in. */
export function inTurn<Row extends MirroredRow, Answer>(
  scope: LibraryScope,
  list: ListMirror<Row>,
  send: () => Promise<Answer>,
): Promise<Answer> {
  return list.writing(async () => {
    assertCurrent(scope);
    return send();
  });
}

/** Rows by id as they are to show; none hides one. */
export type Shown<Row> = (readonly [id: string, row: Row | undefined])[];

/** Shows rows for as long as some work takes. Afterwards the truth shows, whatever the work has made of it. */
export async function whileShowing<Row extends MirroredRow, Result>(
  scope: LibraryScope,
  list: ListMirror<Row>,
  shown: Shown<Row>,
  work: () => Promise<Result>,
): Promise<Result> {
  let names = namesOf(scope, shown);
  function tell(): void {
    announce(scope, { kind: list.kind });
    const before = names;
    names = namesOf(scope, shown);
    if (names !== before) announceNames(scope);
  }

  const holds = shown.map(([id, row]) => ({ id, token: list.hold(id, row) }));
  tell();
  try {
    return await work();
  } finally {
    for (const { id, token } of holds) list.release(id, token);
    tell();
  }
}

/** None for rows that are no sessions. */
function namesOf(scope: LibraryScope, shown: Shown<unknown>): string {
  return JSON.stringify(shown.map(([id]) => titleOf(scope, id)));
}

interface OptimisticWrite<Row, Answer, Result> {
  shown: Shown<Row>;
  send: () => Promise<Answer>;
  /** Stores what the back end answered. */
  settle: (answer: Answer) => Result;
}

export function writeOptimistically<Row extends MirroredRow, Answer, Result>(
  scope: LibraryScope,
  list: ListMirror<Row>,
  { shown, send, settle }: OptimisticWrite<Row, Answer, Result>,
): Promise<Result> {
  return whileShowing(scope, list, shown, async () => {
    // It may have to wait behind a pull, and an end of the application for it.
    const answer = await scope.deps.api.counted(inTurn(scope, list, send));
    assertCurrent(scope);
    return settle(answer);
  });
}

/** The rows with these ids that the list has, each with the change. */
export function changedRows<Row extends MirroredRow>(
  list: ListMirror<Row>,
  ids: readonly string[],
  change: (row: Row) => Row,
): Shown<Row> {
  return ids.flatMap((id) => {
    const row = list.get(id);
    return row ? [[id, change(row)] as const] : [];
  });
}

export function hiddenRows<Row>(ids: readonly string[]): Shown<Row> {
  return ids.map((id) => [id, undefined]);
}
