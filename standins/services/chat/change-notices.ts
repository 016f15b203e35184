/**
 * Tells the connected applications what has changed in an account. It compares the records with how they were at the
 * last look, so no route has to remember to tell, and a test that changes a record by hand is told of as well.
 */
import { listOf, recordOf, type StoredRecord } from '../../../main/base/values/stored-values.ts';
import { endsTurn } from '../../../main/conversation/events/open-turns.ts';
import { partsOf, type SessionEvent, turnMetadata } from '../../../main/conversation/events/session-event.ts';
import type { AccountRecords } from '../back-end/account-records.ts';
import type { StoredChatTask } from '../back-end/chats/chat-queue.ts';
import type { Devices } from './devices.ts';

/** Small records, some of which are changed in place: they are compared as texts. */
const BY_CONTENT: [topic: string, action: string, read: (account: AccountRecords) => unknown][] = [
  ['sessions', 'read', ({ reads }) => reads],
  ['item_tags', 'updated', ({ tags }) => tags],
  ['persons', 'updated', ({ persons, contacts, speakers }) => [persons, contacts, speakers]],
  ['settings', 'updated', ({ settings }) => settings],
  ['desktop_devices', 'updated', ({ computers, plans, ownRequests }) => [computers, plans, ownRequests]],
];

function snapshotOf(account: AccountRecords) {
  return {
    sessions: [...account.sessions],
    todos: [...account.todos],
    files: [...account.files],
    chatTasks: [...account.chatTasks],
    events: new Map(Object.entries(account.events).map(([sessionId, log]) => [sessionId, [...log]])),
    contents: BY_CONTENT.map(([, , read]) => JSON.stringify(read(account))),
  };
}

/** Gives the look that tells of everything since the look before. */
export function watchChanges(account: AccountRecords, devices: Pick<Devices, 'insist' | 'send'>): () => void {
  let seen = snapshotOf(account);

  function notice(topic: string, action: string, resourceId?: string): void {
    devices.insist(`${topic} ${action} ${resourceId}`, {
      type: 'dataSyncNotification',
      topic,
      action,
      resourceId,
    });
  }

  function tellOfLog(sessionId: string, before: readonly SessionEvent[], log: readonly SessionEvent[]): void {
    if (isSame(before, log)) return;
    const frames = log.flatMap((event, at) =>
      event === before[at] ? [] : [turnFrame(sessionId, before[at], event)],
    );
    if (frames.length === 0 || frames.includes(undefined)) notice('sessions', 'events-appended', sessionId);
    else
      for (const frame of frames)
        devices.send({ type: 'chatStreamChunk', event: 'desktop_agent', data: JSON.stringify(frame) });
  }

  function tellOfTask(task: StoredChatTask): void {
    if (endsTurn(task.status)) devices.insist(`task ${task.id}`, taskUpdate(task));
    else devices.send(taskUpdate(task));
    if (task.status === 'completed')
      devices.send({ type: 'chatResponseNotification', sessionId: task.sessionId });
    notice('session_queue', 'updated', task.sessionId);
  }

  return () => {
    const [before, now] = [seen, snapshotOf(account)];
    seen = now;
    for (const task of newIn(now.chatTasks, before.chatTasks)) tellOfTask(task);
    for (const [sessionId, log] of now.events) tellOfLog(sessionId, before.events.get(sessionId) ?? [], log);
    if (!isSame(before.sessions, now.sessions)) {
      const [known, kept] = [idsOf(before.sessions), idsOf(now.sessions)];
      for (const { id } of newIn(now.sessions, before.sessions))
        notice('sessions', known.has(id) ? 'updated' : 'created', id);
      for (const id of known) if (!kept.has(id)) notice('sessions', 'deleted', id);
    }
    if (!isSame(before.todos, now.todos)) notice('inbox_items', 'updated');
    if (!isSame(before.files, now.files)) notice('base-files', 'updated');
    for (const [at, [topic, action]] of BY_CONTENT.entries()) {
      if (before.contents[at] !== now.contents[at]) notice(topic, action);
    }
  };
}

export function taskUpdate(task: StoredChatTask): StoredRecord {
  const { id: taskId, sessionId, status, source, enqueuedAt, payload, news } = task;
  return {
    type: 'agentTaskUpdate',
    taskId,
    sessionId,
    status,
    source,
    enqueuedAt,
    message: payload.message,
    turnWords: status === 'running' && !payload.control ? payload.message : undefined,
    steer: task.steer,
    ...news,
  };
}

/** An agent's turn that only got further travels as a frame. Anything else about it has to be read. */
function turnFrame(conversationId: string, before: SessionEvent | undefined, event: SessionEvent) {
  const [was, is] = [before && turnMetadata(before), turnMetadata(event)];
  if (!before || was?.status !== 'running' || is?.status !== 'running' || was.taskId !== is.taskId)
    return undefined;
  const [said, says] = [wordsOf(before), wordsOf(event)];
  if (!says.startsWith(said) || JSON.stringify(was.request) !== JSON.stringify(is.request)) return undefined;
  const [had, items] = [listOf(was.items), listOf(is.items)];
  if (had.some((item, at) => recordOf(item).id !== recordOf(items[at]).id)) return undefined;
  const words = says !== said && { offset: said.length, appendText: says.slice(said.length) };
  return { conversationId, taskId: is.taskId, version: is.version, items, ...words };
}

function wordsOf({ content }: SessionEvent): string {
  return String(partsOf(content)[0]?.text ?? '');
}

/** Rows are replaced and never changed in place, so one that is the same object is unchanged. */
function isSame(one: readonly object[], other: readonly object[]): boolean {
  return one.length === other.length && one.every((row, at) => row === other[at]);
}

function newIn<Row>(rows: readonly Row[], before: readonly Row[]): Row[] {
  const held = new Set(before);
  return rows.filter((row) => !held.has(row));
}

function idsOf(rows: readonly { id: string }[]): Set<string> {
  return new Set(rows.map(({ id }) => id));
}
