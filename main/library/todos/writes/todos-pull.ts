/** How the back end's to-dos get into the mirror: by a pull, or as the answer to a write. */
import { SYNC_FROM_START } from '../../../account/back-end/sessions.ts';
import type { TodoRecord } from '../../../account/back-end/todos.ts';
import { instantOf } from '../../../base/values/instants.ts';
import { present } from '../../../base/values/stored-values.ts';
import { latestOf } from '../../mirror/newest-first.ts';
import { answeredRows, type Pulled } from '../../mirror/refresh.ts';
import { announce, type LibraryScope } from '../../mirror/scope.ts';
import { readTodo } from '../../mirror/stored-records.ts';

/** The mark is the time of the newest row, and an older one may still have been on its way into the list. */
const TODO_SYNC_OVERLAP_MS = 10 * 60_000;

/** Pulls the changed to-dos. It removes none: a deleted one comes as a dismissed one. */
export async function pullTodos(scope: LibraryScope, since: string): Promise<Pulled<TodoRecord>> {
  const { placed, asked, deps } = scope;
  placed.pulls += 1;
  const pull = placed.pulls;
  const changed = answeredRows(await deps.api.syncInboxItems(behindCursor(since)), readTodo);
  return {
    changed,
    since: latestOf(
      since,
      changed.map(({ updatedAt }) => updatedAt),
    ),
    keep({ id, updatedAt, state }) {
      if ((placed.stored.get(id) ?? 0) < pull) return true;
      const known = scope.todos.get(id);
      // A delete is answered without its time: what was written elsewhere just before it seems newer.
      const isDeletedSince = known?.state === 'dismissed' && state !== 'dismissed';
      return !isDeletedSince && updatedAt > (known?.updatedAt ?? '');
    },
    afterwards() {
      const known = placed.held.size + asked.size;
      for (const [id, { after }] of placed.held) if (after < pull) placed.held.delete(id);
      for (const [id, { answeredAt = pull }] of asked) if (answeredAt < pull) asked.delete(id);
      if (placed.held.size + asked.size < known) announce(scope, { kind: 'todos' });
    },
  };
}

function behindCursor(since: string): string {
  const from = (instantOf(since) ?? 0) - TODO_SYNC_OVERLAP_MS;
  return from > 0 ? new Date(from).toISOString() : SYNC_FROM_START;
}

/** The answer to a write lacks what only the list tells, and may come after a pull that knew better. */
export function adopt({ todos, placed }: LibraryScope, saved: TodoRecord): void {
  const known = todos.get(saved.id);
  if (known && saved.updatedAt && known.updatedAt > saved.updatedAt) return;
  const listed = ['ownerDoer', 'ownerGuess', 'share'].filter((field) => !(field in saved));
  const kept = Object.fromEntries([...listed, 'executionQueued'].map((field) => [field, known?.[field]]));
  todos.save([present({ ...saved, ...kept })]);
  placed.stored.set(saved.id, placed.pulls);
}
