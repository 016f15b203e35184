/** Standing instructions to the product AI: at a time, again and again, or after each session. */
import { randomUUID } from 'node:crypto';
import type { AutomationRun, AutomationTask } from '../../../../main/agents/automations/automation.ts';
import { recordOf, type StoredRecord, textOf } from '../../../../main/base/values/stored-values.ts';
import { Refusal } from '../../server/router.ts';
import type { Asked, Routes } from '../call.ts';
import { type NorivaRun, startRun } from '../chats/noriva-runs.ts';
import { dropRow, putRow, rowWith } from '../rows.ts';
import { instantOf, nextTime } from './schedule-times.ts';

export type StoredAutomation = AutomationTask & StoredRecord;

/**
 * What is kept of each run beside the automation's own lastRun. The list outlives later runs,
 * whereas lastRun holds one.
 */
export interface StoredAutomationRun extends AutomationRun {
  /** The automation. */
  taskId: string;
  title: string;
  /**
   * Set when the run works on a session's notes, and missing when a time started it. The
   * session-runs route finds runs by it.
   */
  sourceSessionId?: string;
}

const MOST_AFTER_SESSIONS = 3;
/**
 * Statuses that free a place under the limit above and that a delete without an id clears away.
 */
const ENDED = ['completed', 'failed', 'cancelled'];

export const automationsRoutes = {
  'GET /agents/scheduled-tasks': ({ account }) => ({ tasks: account.automations }),

  'POST /agents/scheduled-tasks': (call) => {
    const { prompt, title, trigger, ...timing } = recordOf(call.body);
    const instructions = textOf(prompt) ?? '';
    // Whatever hasn't ended takes up a place, active or not. With three of these a fourth is
    // refused with 409, and cancelling one makes room again.
    const isOpen = ({ trigger, status }: AutomationTask) => trigger !== null && !ENDED.includes(status);
    // Only automations with a trigger are limited. Those that run by time can be added without
    // end.
    if (trigger && call.account.automations.filter(isOpen).length >= MOST_AFTER_SESSIONS) {
      throw new Refusal(409, 'automation_limit');
    }
    // Without a title, the first line of the instructions serves as one. The times are worked out
    // before putRow is called, so a refused time stores nothing.
    return putRow(call.account.automations, {
      id: randomUUID(),
      title: textOf(title) ?? instructions.split('\n', 1)[0] ?? '',
      prompt: instructions,
      status: 'active',
      trigger: textOf(trigger) ?? null,
      lastRun: null,
      ...timesOf(call, timing),
    });
  },

  'PATCH /agents/scheduled-tasks/{taskId}': (call) => {
    const automation = rowWith(call.account.automations, call.path.taskId);
    const { at, recurrence, timezone = automation.timezone, ...changes } = recordOf(call.body);
    // A new time or rule replaces the old pair as a whole: timesOf gives null for the one that
    // isn't named, so going over to a recurrence clears an earlier scheduledAt. With neither, the
    // stored times stay.
    const times = at || recurrence ? timesOf(call, { at, recurrence, timezone }) : {};
    return putRow(call.account.automations, { ...automation, ...changes, ...times });
  },

  /** Names one, or clears the list of those that have ended. */
  'DELETE /agents/scheduled-tasks': ({ account, query }) => {
    // With an id the status doesn't matter, without one only ended automations go. Locked ones
    // stay either way and are missing from deletedIds, which is how the caller learns of it.
    const cleared = account.automations
      .filter(({ id, status }) => ('id' in query ? id === query.id : ENDED.includes(status)))
      .filter(({ id }) => !account.locked.includes(id))
      .map(({ id }) => id);
    for (const id of cleared) dropRow(account.automations, id);
    return { deletedIds: cleared };
  },

  'POST /agents/scheduled-tasks/{taskId}/try': (call) => {
    const automation = rowWith(call.account.automations, call.path.taskId);
    // The last session in the list that has notes stands in for the one that would have set the
    // automation off. Without such a session there is nothing to try it on.
    const source = call.account.sessions.findLast(({ state }) => state.summaryArtifact);
    if (automation.trigger && !source) throw new Refusal(409, 'no_session_with_notes');
    return { sessionId: runAutomation(call, automation, automation.trigger ? source : undefined) };
  },
  'GET /agents/scheduled-tasks/{taskId}/runs': ({ account, path }) => ({
    runs: account.automationRuns.filter(({ taskId }) => taskId === path.taskId),
  }),
  'GET /agents/scheduled-tasks/session-runs': ({ account, query }) => ({
    runs: account.automationRuns
      .filter(({ sourceSessionId }) => sourceSessionId === query.sessionId)
      .map((run) => ({ ...run })),
  }),
} satisfies Partial<Routes>;

/** Times that were missed while nobody asked make one run together. */
export function runDueAutomations(asked: Asked): void {
  for (const automation of asked.account.automations) {
    const { status, nextRunAt } = automation;
    // Automations with a trigger have no nextRunAt, so they fall out here and are left to
    // runAfterSession.
    if (status !== 'active' || !nextRunAt || Date.parse(nextRunAt) > asked.now) continue;
    // Counted from now and not from the missed time. A daily run for 9:00 that was missed on
    // Monday and Tuesday and is noticed on Tuesday at 10:00 runs once, and is next due on
    // Wednesday.
    const next = nextRunOf(asked, automation);
    // Without a recurrence there is no next time, and the automation is completed. The new time is
    // stored along with the run; with the old one left in place it would be due again at the next
    // call.
    runAutomation(asked, { ...automation, nextRunAt: next, status: next ? status : 'completed' });
  }
}

/** A session has got its first notes. */
export function runAfterSession(asked: Asked, source: Source): void {
  for (const automation of asked.account.automations) {
    if (automation.trigger && automation.status === 'active') runAutomation(asked, automation, source);
  }
}

/** The session that a run works on. */
interface Source {
  id: string;
  title: string;
}

/** Gives the chat of the run. */
function runAutomation(asked: Asked, automation: StoredAutomation, source?: Source): string {
  const { id, title, prompt } = automation;
  const reply = `Here is what I would write${source ? ` for “${source.title}”` : ''}:\n\n> ${prompt}`;
  // The automation's id travels with the run, so that endAutomationRun can find its way back from
  // it.
  const { sessionId } = startRun(asked, { title, prompt, reply, automationId: id });
  const lastRun = {
    sessionId,
    cardEventId: null,
    at: asked.stamp(),
    status: 'running' as const,
    ...(source && { sourceSessionTitle: source.title, sourceSessionId: source.id }),
  };
  // Newest first, which is the order that the routes hand out.
  asked.account.automationRuns.unshift({ ...lastRun, taskId: id, title });
  // Stores the caller's copy, and with it the next time and status that runDueAutomations put
  // there.
  putRow(asked.account.automations, { ...automation, lastRun });
  return sessionId;
}

/** Tells an automation that its run is over. */
export function endAutomationRun({ account }: Asked, { sessionId, automationId }: NorivaRun): void {
  // Each run has its own chat, so the session id is enough to tell runs apart.
  const isRun = (run: AutomationRun) => run.sessionId === sessionId;
  account.automationRuns = account.automationRuns.map((run) =>
    isRun(run) ? { ...run, status: 'succeeded' } : run,
  );
  const automation = account.automations.find(({ id }) => id === automationId);
  const lastRun = account.automationRuns.find(isRun);
  // The automation may have been deleted while its run was going on. Then just the entry in the
  // list of runs is changed.
  if (automation && lastRun) putRow(account.automations, { ...automation, lastRun });
}

function timesOf({ now }: Asked, { at, recurrence, timezone }: StoredRecord) {
  const zone = textOf(timezone) ?? 'UTC';
  // A time without an offset means different moments in different zones, so it is read in the
  // given zone, or in UTC without one, and kept as an ISO instant.
  const scheduledAt = typeof at === 'string' ? new Date(instantOf(at, zone)).toISOString() : null;
  // The moment itself counts as past, so a time must lie after now.
  if (scheduledAt && Date.parse(scheduledAt) <= now) throw new Refusal(422, 'schedule_in_past');
  const rule = textOf(recurrence) ?? null;
  const times = { scheduledAt, recurrence: rule, timezone: zone };
  // A fixed time comes first even if there is a recurrence too, which takes over after that run.
  // With neither, nextRunAt is null and time never starts it.
  return { ...times, nextRunAt: scheduledAt ?? nextRunOf({ now }, times) };
}

function nextRunOf(
  { now }: { now: number },
  { recurrence, timezone }: Pick<AutomationTask, 'recurrence' | 'timezone'>,
) {
  const next = recurrence && nextTime(recurrence, timezone, now);
  return next ? new Date(next).toISOString() : null;
}
