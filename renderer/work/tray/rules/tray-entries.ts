/** Which conversations and plan steps the tray shows, and in which order. */
import type { PlanRecord, PlanRecordStep } from '../../../../main/agents/messages/plan-record.ts';
import { instantOf } from '../../../../main/base/values/instants.ts';
import { textOf } from '../../../../main/base/values/stored-values.ts';
import type { AgentConversationRow } from '../../../../main/conversation/threads/conversation-row.ts';
import { positionOf, stepState } from '../../plans/rules/step-state.ts';

export const ORDER = ['needs', 'working', 'waiting', 'done'] as const;
export type TrayGroup = (typeof ORDER)[number];

/** A step of a running plan that has no conversation to stand for it. */
export interface PendingStepRow {
  planId: string;
  stepId: string;
  position: number;
  provider: string;
  title: string;
  state: 'waits' | 'not_started';
  /** The position of the step that it waits for. */
  after?: number;
}

export interface RowEntry {
  kind: 'row';
  group: TrayGroup;
  row: AgentConversationRow;
}

export type TrayEntry = RowEntry | { kind: 'step'; group: 'working'; step: PendingStepRow };

export interface EndedStep {
  plan: PlanRecord;
  step: PlanRecordStep;
}

/** The conversations of one chat or thread. Without them the tray is the whole account's. */
type Members = ReadonlySet<string> | undefined;

/** How long a finished conversation stays in a thread's tray. */
export const FINISHED_MS = 24 * 60 * 60 * 1000;
const COLLAPSED_ROWS = 2;

export function threadTrayRows(
  rows: readonly AgentConversationRow[],
  members: Members,
  now: number,
): RowEntry[] {
  const groups: Record<TrayGroup, RowEntry[]> = { needs: [], working: [], waiting: [], done: [] };
  for (const row of rows) {
    const group = groupOf(row, members, now);
    if (group) groups[group].push({ kind: 'row', group, row });
  }
  return ORDER.flatMap((group) => groups[group]);
}

function groupOf(row: AgentConversationRow, members: Members, now: number): TrayGroup | undefined {
  if (members && !members.has(row.sessionId)) return undefined;
  if (row.needsYou > 0) return 'needs';
  if (row.running) return 'working';
  if (row.provider !== 'tovra' && (row.offline || row.paused)) return 'waiting';
  return (members ? now < dayEndOf(row) : row.unread) ? 'done' : undefined;
}

function dayEndOf({ finishedAt }: AgentConversationRow): number {
  return (instantOf(textOf(finishedAt)) ?? Number.NEGATIVE_INFINITY) + FINISHED_MS;
}

/** When the first of a thread's finished conversations leaves its tray. */
export function nextDayEnd(entries: readonly RowEntry[]): number | undefined {
  const ends = entries.filter(({ group }) => group === 'done').map(({ row }) => dayEndOf(row));
  return ends.length > 0 ? Math.min(...ends) : undefined;
}

export function pendingTrayRows(plans: readonly PlanRecord[]): PendingStepRow[] {
  return plans.filter(({ status }) => status === 'running').flatMap(pendingStepsOf);
}

function pendingStepsOf({ id: planId, steps }: PlanRecord): PendingStepRow[] {
  return steps.flatMap((step, index) => {
    const state = stepState(step);
    if (state !== 'not_started' && (state !== 'waits' || step.conversationId)) return [];
    const { id: stepId, provider, title = '' } = step;
    const after = positionOf(steps, step.after) || undefined;
    return { planId, stepId, position: index + 1, provider, title, state, after };
  });
}

/** The step that failed or was stopped in this conversation. */
export function endedStep(
  { sessionId, running }: Pick<AgentConversationRow, 'sessionId' | 'running'>,
  plans: readonly PlanRecord[],
): EndedStep | undefined {
  if (running) return undefined;
  for (const plan of plans) {
    const step = plan.steps.find(({ conversationId }) => conversationId === sessionId);
    if (step?.status === 'failed' || step?.status === 'stopped') return { plan, step };
  }
  return undefined;
}

export function canStop(row: AgentConversationRow): row is AgentConversationRow & { runningTaskId: string } {
  return row.provider !== 'tovra' && row.running && row.needsYou === 0 && Boolean(row.runningTaskId);
}

/** A line that says "1 more" would take the room of that one. */
export function collapsedRows(count: number): number {
  return count <= COLLAPSED_ROWS + 1 ? count : COLLAPSED_ROWS;
}

export function entryKey(entry: TrayEntry): string {
  return entry.kind === 'row' ? entry.row.sessionId : `step-${entry.step.planId}-${entry.step.stepId}`;
}
