/** The user's next plain message answers the question of the product AI that waits. */
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import { readDraft, writeDraft } from '../../composer/draft/draft-store.ts';
import { t } from '../../kit/translator.ts';
import type { PendingAsk, PendingAskStore } from './pending-asks.ts';

export interface Answering {
  api: Pick<BridgeObject, 'chat'>;
  store: PendingAskStore;
  chatId: string;
  /** Where refused words go back to. */
  draftKey?: string;
  /** Who says that it failed: the bar above the words, or the composer itself. */
  failuresIn: 'bar' | 'composer';
  setNote: (text: string | undefined) => void;
}

export async function sendAnswer(answering: Answering, { ask, sending }: PendingAsk, words: string) {
  const { api, store, chatId, failuresIn, setNote } = answering;
  const { eventId, functionCallId } = ask;
  if (sending) {
    setNote(t('proposals.ask.sending'));
    throw new Error(t('proposals.ask.sending'));
  }
  setNote(undefined);
  const replaced = store.dropRefused(chatId);

  const { taskId, kept } = await api.chat
    .answerAsk(chatId, { eventId, functionCallId, answer: words })
    .catch((cause) => {
      if (failuresIn === 'bar') setNote(t('proposals.ask.failed'));
      throw new Error(t('proposals.ask.failed'), { cause });
    });
  if (replaced !== undefined) api.chat.remove(chatId, replaced).catch(() => {});
  if (!kept) return store.markAnswered(chatId, functionCallId);
  const stop = store.watchAnswer(api, chatId, functionCallId, taskId, () =>
    giveBack(answering, functionCallId, { taskId, words }),
  );
  store.markSending(chatId, functionCallId, { taskId, words }, stop);
}

/** Puts refused words back into the field, but never over what was typed meanwhile. Until then the core keeps them. */
function giveBack(
  { api, store, chatId, draftKey, setNote }: Answering,
  questionId: string,
  { taskId, words }: Record<'taskId' | 'words', string>,
) {
  const typed = draftKey === undefined ? '' : readDraft(draftKey).text;
  if (typed !== '' && typed !== words) return store.offerRefused(chatId, questionId, words, taskId);
  setNote(t('proposals.ask.failed'));
  if (draftKey === undefined) return;
  writeDraft(draftKey, words);
  api.chat.remove(chatId, taskId).catch(() => {});
}

export function putBack(draftKey: string, words: string) {
  const { text } = readDraft(draftKey);
  writeDraft(draftKey, text === '' ? words : `${text}\n${words}`);
}
