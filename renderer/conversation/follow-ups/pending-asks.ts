/**
 * The questions of the product AI that are still open, by the chat or conversation that they were asked in. They are
 * held for the whole page, since an answer may settle after its chat was left.
 */
import { useEffect, useEffectEvent, useSyncExternalStore } from 'react';
import { present } from '../../../main/base/values/stored-values.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { AskPrompt } from '../../../main/conversation/cards/ask-cards.ts';
import { createStore } from '../../kit/data/store.ts';

export interface PendingAsk {
  ask: AskPrompt;
  /** An answer has left, and its outcome isn't known yet. */
  sending?: SentAnswer;
  /** The words of an answer that was refused while other words were typed. */
  refused?: string;
}

interface SentAnswer {
  taskId: string;
  words: string;
}

export type PendingAskStore = ReturnType<typeof createPendingAskStore>;

export function createPendingAskStore() {
  const asks = new Map<string, AskPrompt>();
  const sending = new Map<string, { questionId: string; answer: SentAnswer; stop: () => void }>();
  const refused = new Map<string, { questionId: string; words: string; taskId?: string }>();
  /** The questions that were answered here. It only grows: a chat's rows go on saying "pending" for a while. */
  const answered = new Set<string>();
  /** The answers whose words are given back here if they are refused, or have been. */
  const cared = new Set<string | undefined>();
  /** A chat may be open twice: what one view showed last counts until that view goes. */
  const views = new Map<symbol, { chatId: string; ask: AskPrompt }>();
  const snapshot = createStore<ReadonlyMap<string | undefined, PendingAsk>>(new Map());

  function publish() {
    snapshot.set(new Map([...asks].map(([chatId, ask]) => [chatId, pendingOf(chatId, ask)])));
  }

  function pendingOf(chatId: string, ask: AskPrompt): PendingAsk {
    const [sent, offer] = [sending.get(chatId), refused.get(chatId)];
    return present({
      ask,
      sending: sent?.questionId === ask.functionCallId ? sent.answer : undefined,
      refused: offer?.questionId === ask.functionCallId ? offer.words : undefined,
    });
  }

  function showAsk(chatId: string, ask?: AskPrompt) {
    const isOpen = ask?.status === 'pending' && !answered.has(ask.functionCallId);
    // An answer from before the page was loaded, or from another window, is nobody's to follow here.
    const isTaken = ask?.held && sending.get(chatId)?.questionId !== ask.functionCallId;
    const live = isOpen && !isTaken ? ask : undefined;
    const isOutdated = (held?: { questionId: string }) =>
      ask && held && (held.questionId !== ask.functionCallId || ask.status !== 'pending');
    const stopped = isOutdated(sending.get(chatId)) && stopSending(chatId);
    const dropped = isOutdated(refused.get(chatId)) && refused.delete(chatId);
    const left = live?.refused && !cared.has(live.refused.taskId) ? live.refused : undefined;
    if (live && left) refused.set(chatId, { questionId: live.functionCallId, ...left });
    if (!stopped && !dropped && !left && asks.get(chatId)?.functionCallId === live?.functionCallId) return;
    if (live) asks.set(chatId, live);
    else asks.delete(chatId);
    publish();
  }

  /** Answers what to call when the view shows the question no more. */
  function view(chatId: string, ask: AskPrompt): () => void {
    const own = Symbol();
    views.set(own, { chatId, ask });
    showAsk(chatId, ask);
    return () => {
      views.delete(own);
      showAsk(chatId, [...views.values()].findLast((other) => other.chatId === chatId)?.ask);
    };
  }

  function markAnswered(chatId: string, questionId: string) {
    answered.add(questionId);
    stopSending(chatId);
    refused.delete(chatId);
    if (asks.get(chatId)?.functionCallId === questionId) asks.delete(chatId);
    publish();
  }

  function markSending(chatId: string, questionId: string, answer: SentAnswer, stop: () => void) {
    stopSending(chatId);
    sending.set(chatId, { questionId, answer, stop });
    publish();
  }

  function stopSending(chatId: string): boolean {
    sending.get(chatId)?.stop();
    return sending.delete(chatId);
  }

  function restoreAsk(chatId: string, questionId: string) {
    if (sending.get(chatId)?.questionId === questionId && stopSending(chatId)) publish();
  }

  function offerRefused(chatId: string, questionId: string, words: string, taskId?: string) {
    refused.set(chatId, { questionId, words, taskId });
    publish();
  }

  /** Answers the task of the answer, under which the core still keeps it. */
  function dropRefused(chatId: string): string | undefined {
    const offer = refused.get(chatId);
    cared.add(offer?.taskId);
    if (refused.delete(chatId)) publish();
    return offer?.taskId;
  }

  /** Follows the task of an answer that was kept. Answers how to stop. */
  function watchAnswer(
    { chat }: Pick<BridgeObject, 'chat'>,
    chatId: string,
    questionId: string,
    taskId: string,
    onRefused: () => void,
  ): () => void {
    cared.add(taskId);
    return chat.onTurn((update) => {
      if (update.taskId !== taskId) return;
      if (update.status === 'completed') markAnswered(chatId, questionId);
      // Nothing more is heard of a stopped task: left "sending", it would hold up every later message.
      if (update.status === 'aborted') restoreAsk(chatId, questionId);
      if (update.status !== 'failed' || !update.refused) return;
      restoreAsk(chatId, questionId);
      onRefused();
    });
  }

  return { snapshot, showAsk, view, markAnswered, markSending, offerRefused, dropRefused, watchAnswer };
}

export const pendingAsks = createPendingAskStore();

export function usePendingAsk(chatId: string | undefined): PendingAsk | undefined {
  const { subscribe, get } = pendingAsks.snapshot;
  return useSyncExternalStore(subscribe, () => get().get(chatId));
}

/** Makes it the chat's question for as long as the caller is drawn. */
export function useShownAsk(chatId: string, ask: AskPrompt | undefined) {
  const show = useEffectEvent(() => ask && pendingAsks.view(chatId, ask));
  const standing = ask && `${ask.functionCallId} ${ask.held ? 'held' : ask.status} ${ask.refused?.taskId}`;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is shown anew whenever it stands otherwise
  useEffect(() => show(), [chatId, standing]);
}
