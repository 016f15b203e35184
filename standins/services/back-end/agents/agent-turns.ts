/**
 * What agents do about messages. On a computer that was paired its daemon does the work and reports it. On the
 * example account's other computers no agent works: a turn goes through the steps that one would show, a few
 * seconds each, and stops to ask the user before anything that leaves the computer.
 */
import { randomUUID } from 'node:crypto';
import { numberOf, recordOf, type StoredRecord, textOf } from '../../../../main/base/values/stored-values.ts';
import {
  type AgentAnswer,
  type AgentRequest,
  answerFits,
} from '../../../../main/conversation/events/agent-request.ts';
import type { TurnStatus } from '../../../../main/conversation/events/agent-turn.ts';
import { type SessionEvent, turnMetadata } from '../../../../main/conversation/events/session-event.ts';
import type { NoticeItem, TurnItem } from '../../../../main/conversation/events/turn-item.ts';
import { daemonOf, handOutWork, isPaired } from '../../daemons/daemon-links.ts';
import type { TurnReport } from '../../daemons/daemon-wire.ts';
import { Refusal } from '../../server/router.ts';
import type { Asked } from '../call.ts';
import { dropRow, rowWith } from '../rows.ts';
import { answerInSource, type Crossing, crossingOf, showInSource } from '../sessions/between-threads.ts';
import { addEvent, changeEvent, eventsOf, words } from '../sessions/events.ts';
import { changeSession, changeState, sessionOf } from '../sessions/sessions.ts';
import { itemsOf, leaveToAsk } from './agent-steps.ts';
import { computerOf } from './computers.ts';

const STEP_MS = 2_000;

/** A turn that is still to be done, first to last within its conversation. */
export interface OpenTurn {
  /** The task. */
  id: string;
  sessionId: string;
  eventId: string;
  /** The event of the message that began it. */
  askedIn?: string;
  /** The message, for a turn that a daemon does. */
  text?: string;
  mode?: string;
  /** Of a message that was written in another thread. */
  crossing?: Crossing;
  reply: string;
  /** All steps, and how many of them are done. */
  items: TurnItem[];
  done: number;
  isBegun: boolean;
  /** What the user must allow before it goes on. */
  request?: AgentRequest;
  /**
   * When the next step is over. None while the turn waits for its computer or for others before it; a turn that
   * waits for a usage limit has the time when that is over.
   */
  dueAt?: number;
}

export interface TurnStart {
  text: string;
  clientMessageId: string;
  mode?: string;
  /** Whatever else the message carries, as the log has it. */
  carried?: StoredRecord;
  review?: StoredRecord;
}

export function startTurn(asked: Asked, sessionId: string, start: TurnStart): string {
  const { text, clientMessageId, mode, carried, review } = start;
  const { provider, deviceId } = recordOf(sessionOf(asked, sessionId).state.agent);
  const taskId = randomUUID();
  const { id: askedIn } = addEvent(asked, sessionId, {
    author: asked.person.id,
    content: words(text),
    customMetadata: {
      agentTurn: { ...carried, taskId, role: 'user', clientMessageId, messageId: clientMessageId },
    },
  });
  const crossing = crossingOf(carried?.source, clientMessageId, sessionId);
  if (crossing) showInSource(asked, crossing, text, carried ?? {});
  const computer = computerOf(asked, textOf(deviceId));
  const status = computer.online ? 'queued' : 'offline';
  const { id: eventId } = addEvent(asked, sessionId, {
    author: textOf(provider) ?? '',
    content: words('', 'model'),
    customMetadata: { agentTurn: { taskId, role: 'agent', provider, version: 1, status, items: [], review } },
  });
  asked.account.turns.push({
    id: taskId,
    sessionId,
    eventId,
    askedIn,
    crossing,
    done: 0,
    isBegun: false,
    ...(isPaired(computer)
      ? { text, mode, items: [], reply: '' }
      : { ...itemsOf(text, review !== undefined), request: leaveToAsk(text, mode, sessionId, taskId) }),
  });
  handOutWork(asked.account);
  workOnTurns(asked);
  return taskId;
}

/** Brings every conversation to where its agent would be by now. */
export function workOnTurns(asked: Asked): void {
  const { account } = asked;
  account.turns = account.turns.filter(({ sessionId }) =>
    account.sessions.some(({ id }) => id === sessionId),
  );
  for (const sessionId of new Set(account.turns.map((turn) => turn.sessionId))) {
    const { deviceId } = recordOf(sessionOf(asked, sessionId).state.agent);
    const computer = computerOf(asked, textOf(deviceId));
    if (computer.online && !isPaired(computer)) workOnConversation(asked, sessionId);
  }
}

function workOnConversation(asked: Asked, sessionId: string): void {
  for (;;) {
    const turn = asked.account.turns.find((each) => each.sessionId === sessionId);
    if (!turn || waitsForUser(turn)) return;
    const at = turn.dueAt ?? asked.now + STEP_MS / 2;
    turn.dueAt = at;
    if (at > asked.now) return;
    turn.dueAt += STEP_MS;
    takeStep(asked, turn, new Date(at).toISOString());
  }
}

function waitsForUser({ isBegun, request }: OpenTurn): boolean {
  return isBegun && request !== undefined;
}

function takeStep(asked: Asked, turn: OpenTurn, at: string): void {
  const isFirst = !turn.isBegun;
  turn.isBegun = true;
  if (isFirst) markRead(asked, turn);
  else turn.done += 1;
  if (turn.done === turn.items.length) end(asked, turn, 'completed', { finishedAt: at });
  else
    write(asked, turn, 'running', isFirst ? { startedAt: at, request: turn.request, wait: undefined } : {});
}

/** A daemon tells how far it has come. Of a turn that was stopped meanwhile nothing more is taken. */
export function takeReport(asked: Asked, { taskId, status, items, reply, request, error }: TurnReport): void {
  const turn = asked.account.turns.find(({ id }) => id === taskId);
  if (!turn) return;
  const { sessionId, isBegun } = turn;
  const steers = turn.items.filter((item) => item.type === 'notice' && item.notice.code === 'steered');
  if (!error) Object.assign(turn, { items: [...items, ...steers], done: items.length + steers.length });
  Object.assign(turn, { reply, request, isBegun: true });
  if (!isBegun) {
    markRead(asked, turn);
    const agent = recordOf(sessionOf(asked, sessionId).state.agent);
    changeState(asked, sessionId, {
      agent: { ...agent, providerThreadId: agent.providerThreadId ?? sessionId },
    });
  }
  const facts = { providerTurnId: taskId, ...(!isBegun && { startedAt: asked.stamp() }) };
  if (status === 'running') write(asked, turn, status, { ...facts, request });
  else end(asked, turn, status, { ...facts, error, finishedAt: asked.stamp() });
}

function markRead(asked: Asked, { sessionId, askedIn }: OpenTurn): void {
  const message = eventsOf(asked, sessionId).find(({ id }) => id === askedIn);
  if (!message) return;
  const customMetadata = { ...message.customMetadata, readBy: { [sessionId]: asked.stamp() } };
  changeEvent(asked, sessionId, message.id, { customMetadata });
}

function end(asked: Asked, turn: OpenTurn, status: TurnStatus, facts: StoredRecord): void {
  dropRow(asked.account.turns, turn.id);
  write(asked, turn, status, { ...facts, request: undefined });
  if (turn.crossing && status === 'completed') answerInSource(asked, turn.crossing, turn.reply);
  changeSession(asked, turn.sessionId, {
    replyAt: asked.account.changedAt,
    finishedAt: asked.account.changedAt,
  });
  handOutWork(asked.account);
}

function write(asked: Asked, turn: OpenTurn, status: TurnStatus, facts: StoredRecord = {}): void {
  const { items, done, reply, sessionId, eventId } = turn;
  const isOver = status === 'completed';
  const shown = items
    .slice(0, turn.isBegun ? done + 1 : 0)
    .map((item, place) => (place < done || isOver ? item : { ...item, status: 'in_progress' }));
  const { version, ...held } = turnRecord(asked, turn);
  const [opening = ''] = reply.split('\n\n');
  changeEvent(asked, sessionId, eventId, {
    content: words(isOver || turn.text !== undefined ? reply : opening, 'model'),
    customMetadata: {
      agentTurn: {
        ...held,
        version: (numberOf(version) ?? 0) + 1,
        status,
        items: shown,
        checkpointed: changedFiles(shown),
        ...facts,
      },
    },
  });
}

function turnRecord(asked: Asked, { sessionId, eventId }: OpenTurn): StoredRecord {
  return recordOf(turnMetadata(rowWith(eventsOf(asked, sessionId), eventId)));
}

export function changedFiles(items: unknown): number {
  return JSON.stringify(items ?? []).split('"diff":{').length - 1;
}

/** Puts words into the turn that runs; nothing when none does. */
export function steer(asked: Asked, sessionId: string, text: string, messageId: string): boolean {
  const turn = asked.account.turns.find((each) => each.sessionId === sessionId);
  if (!turn?.isBegun) return false;
  const message = { messageId, at: asked.stamp() };
  // What a daemon's agent has said by now stands above it.
  const said = turn.text === undefined ? 0 : turn.reply.length;
  addNotice(asked, turn, {
    id: `steer-${messageId}`,
    replyAt: said || undefined,
    type: 'notice',
    status: 'completed',
    notice: { code: 'steered', text, message },
  });
  return true;
}

function addNotice(asked: Asked, turn: OpenTurn, item: NoticeItem): void {
  turn.items.splice(turn.done, 0, item);
  turn.done += 1;
  write(asked, turn, 'running', { request: turn.request });
}

export function answerRequest(asked: Asked, requestId: string, answer: AgentAnswer): void {
  const turn = asked.account.turns.find(({ request }) => request?.id === requestId);
  if (!turn?.request) throw new Refusal(409, 'request_closed');
  if (!answerFits(turn.request, answer)) throw new Refusal(400, 'invalid_answer');
  if (turn.text !== undefined) {
    const daemon = daemonOf(asked.account, turn.sessionId);
    if (!daemon) throw new Refusal(409, 'device_offline');
    daemon.tell({ type: 'answer', requestId, answer });
    return;
  }
  const { kind, options, title } = turn.request;
  const option = options.find(({ id }) => 'optionId' in answer && id === answer.optionId);
  const isAllowed = option?.kind !== 'deny';
  turn.request = undefined;
  turn.dueAt = asked.now + STEP_MS;
  addNotice(asked, turn, {
    id: `decision-${requestId}`,
    type: 'notice',
    status: isAllowed ? 'completed' : 'declined',
    notice: {
      code: 'decision',
      text: `${option?.label ?? 'Answered'}: ${title}`,
      decision: { requestId, kind, outcome: isAllowed ? 'allowed' : 'denied', surface: 'mac' },
    },
  });
  if (!isAllowed) end(asked, turn, 'stopped', { stopConfirmed: true, finishedAt: asked.stamp() });
}

/** Stops a turn; one that has not begun can be taken back, as if it had never been sent. */
export function stopTurn(asked: Asked, taskId: string, withdraw: boolean): void {
  const turn = asked.account.turns.find(({ id }) => id === taskId);
  if (withdraw && turn?.isBegun !== false) throw new Refusal(409, 'message_started');
  if (!turn) throw new Refusal(404, 'task_not_found');
  const how = withdraw ? { withdrawn: true } : { stopConfirmed: true };
  end(asked, turn, 'stopped', { ...how, finishedAt: asked.stamp() });
}

/** The log's event of a task, whichever conversation it is in. */
export function turnEvent(asked: Asked, taskId: string): { sessionId: string; event: SessionEvent } {
  for (const [sessionId, events] of Object.entries(asked.account.events)) {
    const event = events.find((each) => {
      const task = turnMetadata(each);
      return task?.taskId === taskId && task.role === 'agent';
    });
    if (event) return { sessionId, event };
  }
  throw new Refusal(404, 'task_not_found');
}

export function changeTurn(asked: Asked, taskId: string, changes: StoredRecord): void {
  const { sessionId, event } = turnEvent(asked, taskId);
  const { version, ...turn } = recordOf(turnMetadata(event));
  const agentTurn = { ...turn, version: (numberOf(version) ?? 0) + 1, ...changes };
  changeEvent(asked, sessionId, event.id, { customMetadata: { ...event.customMetadata, agentTurn } });
}
