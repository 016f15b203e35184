/**
 * The client of the product AI. A message is kept in the outbox before it is sent and leaves it when the back end
 * has it (sends/); one socket carries it there, and brings back replies and all other news of the account (socket/);
 * what streams back becomes updates of its turn (replies/). This file only joins the three.
 */
import { t } from '../../catalogs/app-language.ts';
import type { ChatTaskList } from '../account/back-end/chat-queue.ts';
import type { ChatQueue, RemoveOutcome } from './chat-queue.ts';
import { createLiveTurns, type LiveTurnsDeps } from './replies/live-turns.ts';
import { createTurnNews } from './replies/turn-news.ts';
import { createAcceptances } from './sends/acceptances.ts';
import { type AttemptsDeps, createAttempts } from './sends/attempts.ts';
import { keptMessage } from './sends/kept-messages.ts';
import { createNewChats, type NewChats, type NewChatsDeps } from './sends/new-chats.ts';
import { createOutcomes } from './sends/outcomes.ts';
import { chatQueueOf, removeOutcome } from './sends/queue-view.ts';
import { createResend } from './sends/resend.ts';
import { createSends, type SendDeps, type Sends } from './sends/send.ts';
import { createSendOrder } from './sends/send-order.ts';
import { createStops, type StopsDeps } from './sends/stops.ts';
import { type ChatSocketDeps, createChatSocket } from './socket/chat-socket.ts';
import { createReceive } from './socket/receive.ts';

export interface NorivaChat extends Sends, Pick<NewChats, 'createSettled'> {
  stop: (taskId: string, chatId?: string) => Promise<void>;
  queue: (chatId: string) => Promise<ChatQueue>;
  /** Takes a message that waits out of its chat's queue. */
  remove: (chatId: string, taskId: string) => Promise<RemoveOutcome>;
  /** Keeps the socket open from now on. */
  start: () => void;
  close: () => void;
}

export interface NorivaChatDeps
  extends ChatSocketDeps,
    SendDeps,
    AttemptsDeps,
    NewChatsDeps,
    StopsDeps,
    LiveTurnsDeps {
  taskKnown: (sessionId: string, taskId: string) => Promise<boolean>;
  listQueue: (sessionId: string) => Promise<ChatTaskList>;
  /** Gives the status that the task had. */
  deleteTask: (sessionId: string, taskId: string) => Promise<string>;
  /** What the outbox keeps for a chat has changed. */
  onPendingChange: (sessionId: string) => void;
}

export function createNorivaChat(deps: NorivaChatDeps): NorivaChat {
  const { generation, onLive } = deps;
  /**
   * Whether the back end has a message. In doubt it counts as unknown: sent again, it takes effect once all the same.
   */
  const isKnown = (sessionId: string, taskId: string) => deps.taskKnown(sessionId, taskId).catch(() => false);

  const newChats = createNewChats(deps);
  const acceptances = createAcceptances({ ...deps, isKnown, chatOf: newChats.chatOf });
  const turns = createLiveTurns(deps, acceptances);
  const isConnected = () => socket.current() !== undefined;
  const outcomes = createOutcomes({ ...deps, turns, acceptances, isKnown, isConnected });
  const socket = createChatSocket(deps, {
    receive: createReceive({ ...deps, news: createTurnNews({ ...deps, turns, outcomes }) }),
    connected(begun) {
      onLive({ type: 'connected' });
      resend(begun).catch(() => undefined);
    },
    dropped: turns.forgetFailed,
    interrupted(begun) {
      const inFlight = turns.ofGeneration(begun);
      for (const { reply } of inFlight) reply.interrupt();
      return inFlight.length > 0 ? () => inFlight.forEach(outcomes.lost) : undefined;
    },
  });
  const order = createSendOrder(newChats.chatOf);
  const stops = createStops(deps, turns, outcomes);
  const attempts = createAttempts(deps, { socket, turns, outcomes, acceptances, newChats, stops, order });
  const resend = createResend({ ...deps, isKnown, turns, outcomes, attempts, stops, order });

  async function remove(sessionId: string, taskId: string): Promise<RemoveOutcome> {
    const begun = generation();
    const outcome = removeOutcome(await deps.deleteTask(sessionId, taskId));
    // A message that only waits is still kept here, and would come back with the next connection.
    const outbox = outcome === 'removed' && (await deps.outbox().catch(() => undefined));
    if (outbox && generation() === begun && keptMessage(outbox, taskId)) {
      outcomes.mark({ outbox, taskId, sessionId, generation: begun }, 'settled');
    }
    return outcome;
  }

  return {
    ...createSends(deps, { attempts, acceptances, newChats }),
    stop: (taskId, chatId) => stops.stop(taskId, chatId, attempts.running(taskId)),
    queue: async (chatId) => chatQueueOf(chatId, await deps.listQueue(chatId)),
    remove,
    createSettled: newChats.createSettled,
    start: socket.start,
    close() {
      acceptances.failAll(t('errors.signed-out'));
      turns.clear();
      socket.close();
    },
  };
}
