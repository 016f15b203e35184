/** How a thread's turns stand: which one runs, what it asks, and who wrote the messages that they answer. */
import type { AgentRequest } from '../../../../main/conversation/events/agent-request.ts';
import type { AgentTurn } from '../../../../main/conversation/events/agent-turn.ts';
import {
  type ConversationMessage,
  decisionsOn,
  newestTurn,
  turnsOf,
} from '../../../../main/conversation/message-list/conversation-message.ts';

export interface ThreadTurns {
  newest?: AgentTurn;
  running?: AgentTurn;
  /** The running turn, unless it waits for the user. */
  working?: AgentTurn;
  /** What the running turn asks, where words can answer it. */
  answerable?: AgentRequest;
  /** A message would go into the running turn. */
  steerable: boolean;
  planRequest?: AgentRequest;
  /** What stands above the composer. */
  asking?: AgentRequest;
  /** The tasks of messages that the user didn't write here. */
  guestTasks: ReadonlySet<string>;
}

/** `taskless` is what the agent asked outside any turn. */
export function threadTurns(messages: readonly ConversationMessage[], taskless?: AgentRequest): ThreadTurns {
  const newest = newestTurn(messages);
  const running = turnsOf(messages).findLast(({ status }) => status === 'running');
  const waitingOn = running?.request;
  const answerable = waitingOn?.kind === 'question' || waitingOn?.kind === 'plan' ? waitingOn : undefined;
  // A message that queues behind the turn is the newest, and must not take the request away from the composer.
  const asked = newest?.request ?? waitingOn;
  return {
    newest,
    running,
    working: waitingOn ? undefined : running,
    answerable,
    steerable: running !== undefined && waitingOn === answerable,
    planRequest: [asked, taskless].find((request) => request?.kind === 'plan'),
    asking: asked ?? taskless,
    guestTasks: new Set(messages.flatMap(guestTask)),
  };
}

/** What a request was answered with. */
export function answersTo(messages: readonly ConversationMessage[], requestId: string): string[] {
  return decisionsOn(messages, requestId).flatMap(({ answers = {} }) => Object.values(answers).flat());
}

/** Whether a turn waits for the one before it, and not for a usage limit. */
export function waitsItsTurn({ status, wait }: AgentTurn): boolean {
  return status === 'queued' && !wait;
}

function guestTask(message: ConversationMessage): string[] {
  if (message.kind !== 'user') return [];
  return message.actor || message.thread?.by === 'thread' || message.follow ? [message.taskId] : [];
}
