/** What can be done with a message that waits. Failures aren't told: the queue is read again, and shows what happened. */
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { ChatQueue, ChatQueueRow } from '../../../main/chat/chat-queue.ts';
import { forgetLost, lostFrom, settleLost } from '../../conversation/withdrawal/lost-withdrawals.ts';
import { withdrawInto } from '../../conversation/withdrawal/withdraw-into.ts';
import { type PendingChatTurn, taskOf } from '../state/chat-turns.ts';
import type { NorivaChat } from '../state/noriva-chat.ts';
import { dropRefused, isRefusedHere } from '../state/refused-messages.ts';
import { queuedDraft } from './queued-draft.ts';

interface QueueActionsDeps {
  api: Pick<BridgeObject, 'chat' | 'library'>;
  chat: NorivaChat;
  chatId: string;
  draftKey: string;
  refresh: () => void;
  readLater: () => void;
}

export function createQueueActions({ api, chat, chatId, draftKey, refresh, readLater }: QueueActionsDeps) {
  /** Lost messages that the core is being asked about: meanwhile the queue may be read many times. */
  const asked = new Set<string>();

  function dismiss({ key, taskId }: PendingChatTurn) {
    chat.dismiss(key);
    if (taskId !== undefined) letGo(taskId);
  }

  /** Lets a refused message go, wherever it is kept. */
  function letGo(taskId: string) {
    dropRefused(taskId);
    api.chat.remove(chatId, taskId).catch(() => {});
  }

  function retry(turn: PendingChatTurn) {
    if (turn.taskId !== undefined && !isRefusedHere(turn.taskId)) return chat.sendAgain(turn);
    dismiss(turn);
    if (turn.message) chat.send(chatId, turn.message, { queued: true }).catch(() => {});
  }

  /** Stops the reply that ran when the row was drawn, and no other. */
  async function sendNow(running: string, taskId: string) {
    const { active, waiting } = await api.chat.queue(chatId);
    if (active === running && waiting.some((row) => row.taskId === taskId))
      await api.chat.stop(running, chatId);
  }

  function ownTurn(taskId: string) {
    return chat.turns.get().behind.find((turn) => taskOf(turn) === taskId);
  }

  async function withdraw(row: ChatQueueRow) {
    const { taskId } = row;
    const own = ownTurn(taskId);
    const unanswered = own && !own.taskId ? own.submitted : undefined;
    if (unanswered && chat.withdrawals.has(taskId)) return;

    const take = async () => (await api.chat.remove(chatId, taskId)) === 'removed';
    const draft = unanswered ?? (await queuedDraft(api, row));
    const withdrawn = withdrawInto(draftKey, taskId, draft, take, unanswered !== undefined).then(
      (outcome) => outcome === 'withdrawn',
      () => false,
    );
    // Its send waits for this, so that it never counts as sent, whichever answer comes first.
    if (unanswered) chat.withdrawals.set(taskId, withdrawn);
    if (!(await withdrawn)) chat.withdrawals.delete(taskId);
    else if (own) chat.dismiss(own.key);
  }

  /**
   * For whenever the queue was read anew. A message that has left it since its withdrawal failed was taken out, or has
   * run: only the core can tell.
   */
  async function findLost({ active, waiting }: ChatQueue) {
    for (const taskId of lostFrom(draftKey)) {
      if (taskId === active) forgetLost(taskId);
      else if (waiting.some((row) => row.taskId === taskId)) settleLost(taskId, true);
      else if (!asked.has(taskId)) await askAfter(taskId);
    }
  }

  async function askAfter(taskId: string) {
    asked.add(taskId);
    const outcome = await api.chat.remove(chatId, taskId).catch(() => undefined);
    asked.delete(taskId);
    const own = ownTurn(taskId);
    if (outcome === 'running' || outcome === 'ran') forgetLost(taskId);
    else if (outcome !== 'removed' || !settleLost(taskId, false)) readLater();
    else if (own) chat.dismiss(own.key);
  }

  const thenRefresh = (action: Promise<void>) => action.then(refresh, refresh);
  return {
    retry,
    dismiss,
    letGo,
    findLost,
    sendNow: (running: string, taskId: string) => thenRefresh(sendNow(running, taskId)),
    withdraw: (row: ChatQueueRow) => thenRefresh(withdraw(row)),
  };
}
