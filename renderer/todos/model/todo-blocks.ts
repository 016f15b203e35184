/** The open to-dos in blocks: what is pressing, then a block for each day on which some were added. */
import { instantOf } from '../../../main/base/values/instants.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import { todoReason } from '../../../main/shell/attention/asking.ts';
import { dayOf } from '../../kit/formats/due-day.ts';
import { formatDayLabel } from '../../kit/formats/time.ts';
import { t } from '../../kit/translator.ts';
import { onceForEach } from './changed-rows.ts';
import { dueSoon } from './due.ts';

export interface TodoBlock {
  /** Of its caption among the rows of the list: a day, or one of the two below. */
  key: string;
  todos: readonly LibraryTodo[];
}

const SOON = 'block:soon';
const EARLIER = 'block:earlier';

export function blockLabel({ key, todos }: TodoBlock, today: Date): string {
  if (key === SOON) return t('todos.due-soon');
  return key === EARLIER ? t('todos.earlier') : formatDayLabel(todos[0]?.createdAt, today);
}

/** The threads in which an agent asks the user something. */
export function askingThreads(conversations: readonly AgentConversationRow[]): ReadonlySet<string> {
  const asking = conversations.filter(({ needsYou, provider }) => needsYou > 0 && provider !== 'tovra');
  return new Set(asking.map(({ sessionId }) => sessionId));
}

interface BlockSources {
  /** By which day something of a parent is due. */
  due: ReadonlyMap<string, string>;
  asking: ReadonlySet<string>;
  today: Date;
}

/** Tells in which block a to-do stands. Each is asked at every change of the list, and answered from memory. */
export function blockOf({ due, asking, today }: BlockSources): (row: LibraryTodo) => string {
  const isSoon = soonBy(today);
  return onceForEach((row) => {
    const isPressing =
      isSoon(due.get(row.id) || row.due) ||
      todoReason(row) ||
      (row.executionSessionId !== undefined && asking.has(row.executionSessionId));
    return isPressing ? SOON : addedOn(row);
  });
}

export function todoBlocks(
  rows: readonly LibraryTodo[],
  keyOf: (row: LibraryTodo) => string,
): readonly TodoBlock[] {
  const blocks = new Map<string, LibraryTodo[]>();
  for (const row of rows) {
    const key = keyOf(row);
    const block = blocks.get(key);
    if (block) block.push(row);
    else blocks.set(key, [row]);
  }
  const earlier = blocks.get(EARLIER) ?? [];
  const soon = blocks.get(SOON) ?? [];
  blocks.delete(EARLIER);
  blocks.delete(SOON);
  const ofDays = [...blocks].sort(([one], [other]) => (one < other ? 1 : -1));
  return [
    { key: SOON, todos: soon },
    ...ofDays.map(([key, todos]) => ({ key, todos })),
    { key: EARLIER, todos: earlier },
  ].filter(({ todos }) => todos.length > 0);
}

/** Thousands are due on a few days. */
const soonDays = new WeakMap<Date, Map<string, boolean>>();

function soonBy(today: Date): (day: string | undefined) => boolean {
  const known = soonDays.get(today) ?? new Map<string, boolean>();
  soonDays.set(today, known);
  return (day) => {
    if (day === undefined) return false;
    const soon = known.get(day) ?? dueSoon(day, today);
    known.set(day, soon);
    return soon;
  };
}

const addedOn = onceForEach(({ createdAt }) => {
  const created = instantOf(createdAt);
  return created === undefined ? EARLIER : `block:${dayOf(new Date(created))}`;
});
