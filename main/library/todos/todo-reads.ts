/** What pages read of to-dos. */
import { t } from '../../../catalogs/app-language.ts';
import type { TodoRecord } from '../../account/back-end/todos.ts';
import {
  filledText,
  isRecord,
  numberOf,
  oneOf,
  present,
  recordOf,
  spokenText,
} from '../../base/values/stored-values.ts';
import { storedLog } from '../events/event-log.ts';
import { LibraryError } from '../library-error.ts';
import { listingRows } from '../listed-rows.ts';
import { serve } from '../mirror/list-sync.ts';
import { newestFirst } from '../mirror/newest-first.ts';
import { background, type LibraryScope, mapInSlices, orNothing } from '../mirror/scope.ts';
import { readTodo } from '../mirror/stored-records.ts';
import { mapTodo } from '../records/mapping/map-todo.ts';
import { readDetail } from '../sessions/session-detail.ts';
import { givenTitle, titleOf } from '../sessions/session-rows.ts';
import { formatOffset } from '../transcript/event-facts.ts';
import { excerpt, speakersOf } from '../transcript/excerpt.ts';
import type { LibraryTodo, TaskShare, TodoDetail, TodoSource, TodoState } from './todo.ts';
import { todoFieldsOf } from './todo-fields.ts';
import { shownTodo, shownTodos, waitingTodoWrites } from './writes/queued-writes.ts';

/** A to-do that was just made shows even while the first pull is under way. */
export async function listTodos(
  scope: LibraryScope,
  states: readonly TodoState[],
  sourceSessionId?: string,
): Promise<LibraryTodo[]> {
  const isWanted = (row: TodoRecord) =>
    oneOf(states, row.state) && (sourceSessionId === undefined || row.sourceSessionId === sourceSessionId);

  async function listed(): Promise<LibraryTodo[]> {
    const rows = [...shownTodos(scope, await waitingTodoWrites(scope)).values()].filter(isWanted);
    const inOrder = newestFirst(rows, ({ createdAt }) => createdAt);
    return mapInSlices(scope, inOrder, (row) => withSourceTitle(scope, row));
  }

  const known = await listed();
  const served = serve(scope, 'todos');
  if (known.length === 0) return served.then(listed);
  background(served);
  return known;
}

const listedTodo = listingRows(mapTodo);

function withSourceTitle(scope: LibraryScope, row: TodoRecord): LibraryTodo {
  return listedTodo(row, titleOf(scope, row.sourceSessionId));
}

/** A to-do as it shows, and from the back end when this computer doesn't know it. */
export async function findTodo(scope: LibraryScope, todoId: string): Promise<TodoRecord> {
  const writes = await waitingTodoWrites(scope);
  const row =
    shownTodo(scope, writes, todoId) ??
    shownTodo(scope, writes, todoId, readTodo(await scope.deps.api.getInboxItem(todoId)));
  if (!row) throw new LibraryError(t('errors.gone'));
  return row;
}

export async function getTodo(scope: LibraryScope, todoId: string): Promise<TodoDetail> {
  const row = await findTodo(scope, todoId);
  const detail = detailOf(scope, row);
  return detail.source ? { ...detail, source: await readSource(scope, detail.source, row) } : detail;
}

/** The same without the lines that it came from, for which the back end may have to be asked. */
export async function getTodoItself(scope: LibraryScope, todoId: string): Promise<TodoDetail> {
  return detailOf(scope, await findTodo(scope, todoId));
}

function detailOf(scope: LibraryScope, row: TodoRecord): TodoDetail {
  const item = withSourceTitle(scope, row);
  const payload = recordOf(row.payload);
  return present<TodoDetail>({
    item,
    origin: item.extractedBy,
    note: todoFieldsOf(payload).note ?? spokenText(recordOf(recordOf(row.metadata).context).goal),
    message: spokenText(payload.message),
    owner: ownerOf(row),
    waitingOn: item.waitingOn,
    share: shareOf(row),
    source: item.sourceSessionId ? sourceOf(item.sourceSessionId, item.sourceTitle, row) : undefined,
  });
}

function ownerOf({ ownerDoer }: TodoRecord): TodoDetail['owner'] {
  if (!isRecord(ownerDoer)) return undefined;
  return { name: filledText(ownerDoer.displayName) ?? 'You', isSelf: ownerDoer.isSelf === true };
}

function shareOf(row: TodoRecord): TaskShare | undefined {
  const share = recordOf(row.share);
  const status = oneOf(['pending', 'accepted', 'declined'], share.status);
  return status && present({ status, recipientPersonId: filledText(share.recipientPersonId) });
}

function sourceOf(sessionId: string, title: string | undefined, { metadata }: TodoRecord): TodoSource {
  const { source_event_id, source_offset_ms } = recordOf(metadata);
  const offset = filledText(source_event_id) && numberOf(source_offset_ms);
  const offsetMs = typeof offset === 'number' && offset >= 0 ? offset : undefined;
  const moment = offsetMs === undefined ? undefined : formatOffset(offsetMs);
  return present<TodoSource>({ sessionId, title, moment, offsetMs, excerpt: [] });
}

/** What can't be had of the source is left out: the to-do is worth showing without it. */
async function readSource(scope: LibraryScope, known: TodoSource, row: TodoRecord): Promise<TodoSource> {
  const { sessionId } = known;
  const anchor = filledText(recordOf(row.metadata).source_event_id);
  const [session, events] = await Promise.all([
    scope.sessions.get(sessionId) ?? orNothing(scope.deps.api.getSession(sessionId)),
    anchor === undefined
      ? undefined
      : orNothing(readDetail(scope, sessionId, () => storedLog(scope, sessionId))),
  ]);
  return present<TodoSource>({
    ...known,
    title: spokenText(givenTitle(session)),
    speakers: events && speakersOf(events),
    excerpt: anchor && events ? excerpt(events, anchor) : [],
  });
}
