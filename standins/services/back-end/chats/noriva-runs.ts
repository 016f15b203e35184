/**
 * Work that the product AI does by itself, for a to-do or an automation: each run has a chat of its own. Nobody
 * thinks here, so a run ends after a while with the reply that it was started with.
 */
import { randomUUID } from 'node:crypto';
import { NORIVA_AUTHOR } from '../../../../main/conversation/events/session-event.ts';
import type { Asked } from '../call.ts';
import { addEvent, words } from '../sessions/events.ts';
import { addSession, changeSession, changeState, sessionOf } from '../sessions/sessions.ts';

/**
 * No timer runs here: a run that is due ends when `finishNorivaRuns` is next called.
 */
const RUN_MS = 8_000;

export interface NorivaRun {
  sessionId: string;
  taskId: string;
  endsAt: number;
  reply: string;
  todoId?: string;
  automationId?: string;
}

interface RunStart {
  title: string;
  prompt: string;
  reply: string;
  todoId?: string;
  automationId?: string;
}

/**
 * One task id links the turn in the session's state, the user's event, the queued task and the
 * run, and `endRun` relies on it to find the task again. The session comes first because the
 * others need its id.
 */
export function startRun(asked: Asked, { title, prompt, reply, todoId, automationId }: RunStart): NorivaRun {
  const { account, now } = asked;
  const taskId = randomUUID();
  const startedAt = new Date(now).toISOString();
  const { id: sessionId } = addSession(asked, {
    title,
    sessionType: 'chat',
    state: {
      sessionType: 'scheduled_task',
      inboxItemId: todoId,
      scheduledTaskId: automationId,
      turn: { taskId, status: 'running', startedAt },
    },
  });
  // A to-do takes precedence if both ids are given.
  const cause = todoId ? { inboxHandOff: { inboxItemId: todoId } } : { scheduledRun: { id: automationId } };
  addEvent(asked, sessionId, {
    author: 'user',
    invocationId: taskId,
    content: words(prompt),
    customMetadata: { queueTaskId: taskId, ...cause },
  });
  account.chatTasks.push({
    id: taskId,
    sessionId,
    type: 'chat_message',
    source: 'scheduled_task',
    status: 'running',
    payload: { message: prompt },
    enqueuedAt: startedAt,
  });
  const run = { sessionId, taskId, endsAt: now + RUN_MS, reply, todoId, automationId };
  account.norivaRuns.push(run);
  return run;
}

/** Ends the runs whose time is over, and gives them. */
export function finishNorivaRuns(asked: Asked): NorivaRun[] {
  // A run started at 1,000 is finished from 9,000 on, that moment included. The list is drawn up
  // beforehand, as `endRun` replaces the account's list of runs on every pass.
  const finished = asked.account.norivaRuns.filter(({ endsAt }) => endsAt <= asked.now);
  for (const run of finished) endRun(asked, run, 'completed');
  return finished;
}

export function endRun(asked: Asked, run: NorivaRun, status: 'completed' | 'stopped'): void {
  const { account } = asked;
  const { sessionId, taskId } = run;
  // Compared by identity, so the caller has to pass the very object from the account's list, not a
  // copy.
  account.norivaRuns = account.norivaRuns.filter((other) => other !== run);
  // The task and the turn use different words: a stopped run leaves its task "aborted", but its
  // turn "stopped".
  const ended = { status: status === 'stopped' ? 'aborted' : status };
  account.chatTasks = account.chatTasks.map((task) => (task.id === taskId ? { ...task, ...ended } : task));
  // The session may be gone by now. The run and its task are over all the same; there is just no
  // place for a reply.
  if (!account.sessions.some(({ id }) => id === sessionId)) return;

  const isStopped = status === 'stopped';
  // The event's timestamp also serves as the end of the turn and the time of the reply, so the
  // three agree.
  const { timestamp } = addEvent(asked, sessionId, {
    author: NORIVA_AUTHOR,
    invocationId: taskId,
    content: words(isStopped ? '' : run.reply, 'model'),
    customMetadata: { queueTaskId: taskId },
    ...(isStopped && { interrupted: true }),
  });
  const { turn } = sessionOf(asked, sessionId).state;
  // The old turn is spread first to keep its task id and start; `Object` turns a missing turn into
  // an empty object.
  changeState(asked, sessionId, { turn: { ...Object(turn), status, finishedAt: timestamp } });
  changeSession(asked, sessionId, { replyAt: timestamp });
}
