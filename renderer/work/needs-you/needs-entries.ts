/** What waits for the user, each with the record that it is about. */
import type { PlanRecord } from '../../../main/agents/messages/plan-record.ts';
import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import type { NeedsYouItem, TodoReason } from '../../../main/shell/attention/needs-you-item.ts';
import { t } from '../../kit/translator.ts';

export type NeedsEntry = { key: string } & (
  | { kind: 'ask'; plan: PlanRecord; ask: NonNullable<PlanRecord['ask']> }
  | { kind: 'plan'; plan: PlanToReview }
  | { kind: 'row'; row: AgentConversationRow }
  | { kind: 'todo'; todo: LibraryTodo; reason: TodoReason; ask: string }
);

export type PlanToReview = Pick<PlanRecord, 'id' | 'sessionId' | 'title'>;

export interface NeedsRecords {
  rows: readonly AgentConversationRow[];
  plans: readonly PlanRecord[];
  todos: readonly LibraryTodo[];
}

/** An item whose record isn't known here gives no entry. */
export function needsEntries(items: readonly NeedsYouItem[], records: NeedsRecords): NeedsEntry[] {
  const rows = new Map(records.rows.map((row) => [row.sessionId, row]));
  const plans = new Map(records.plans.map((plan) => [plan.id, plan]));
  const wanted = new Set(items.map((item) => item.kind === 'todo' && item.todoId));
  const todos = new Map(records.todos.filter(({ id }) => wanted.has(id)).map((todo) => [todo.id, todo]));

  function entryOf(item: NeedsYouItem): NeedsEntry | undefined {
    if (item.kind === 'plan') {
      const plan = plans.get(item.planId);
      if (plan?.ask) return { kind: 'ask', key: plan.id, plan, ask: plan.ask };
      return plan && { kind: 'plan', key: `plan-${plan.id}`, plan };
    }
    if (item.kind === 'conversation') {
      const row = rows.get(item.sessionId);
      return row && { kind: 'row', key: row.sessionId, row };
    }
    const todo = todos.get(item.todoId);
    if (!todo) return undefined;
    const ask = todoAsk(todo, item.reason, rows.get(todo.executionSessionId ?? ''));
    return { kind: 'todo', key: `todo-${todo.id}`, todo, reason: item.reason, ask };
  }

  return items.flatMap((item) => entryOf(item) ?? []);
}

/** `run` is the conversation that worked on the to-do. */
export function todoAsk(
  { waitingOn }: LibraryTodo,
  reason: TodoReason,
  run: AgentConversationRow | undefined,
): string {
  if (reason === 'waiting') return waitingOn || t('work.needs.waiting');
  if (!run?.preview || run.provider === 'tovra') return t('work.unknown');
  return t('work.needs.finished', { agent: providerName(run.provider), reply: run.preview });
}

export function planAsk({ title }: PlanToReview): string {
  return title ? t('work.needs.approve', { step: title }) : t('work.ask.plan');
}
