import { MAX_AGENT_MESSAGE } from '../../../main/bridge/limits.ts';
import { useFilesFirst } from '../../composer/attachments/use-files-first.ts';
import { goesAlone, usePressedMeanwhile } from '../../composer/chat-composer/use-pressed-meanwhile.ts';
import { readDraft, useDraft, useQuote, writeDraft } from '../../composer/draft/draft-store.ts';
import { isHeld, sendingFrom } from '../../composer/draft/send-holds.ts';
import { afterWords, wordsOf } from '../../composer/draft/sent-words.ts';
import { createDraftStates, useDraftState } from '../../composer/draft/use-draft-state.ts';
import { type Settled, useMention } from '../../composer/mentions/use-mention.ts';
import type { FieldRef } from '../../composer/offers/use-active-option.ts';
import type { Recipient } from '../../composer/recipients/recipient.ts';
import { clearRecipients } from '../../composer/recipients/recipient-store.ts';
import { sendable } from '../../composer/sending/plan-send.ts';
import { useSuggestedDraft } from '../../composer/suggestion/use-suggested-draft.ts';
import { failureText } from '../../kit/data/failure-text.ts';
import { t } from '../../kit/translator.ts';
import type { AgentComposerProps, AgentDraft } from './agent-composer.tsx';
import { norivaCommand, slashCommand, withoutCommand } from './slash-commands.ts';

const starts = createDraftStates(false);

/** The draft of an agent composer, and what Send does with it. */
export function useAgentDraft(field: FieldRef, props: AgentComposerProps) {
  const { draftKey: key, attach, busy = false, commands = [], noriva = {}, onSend, onCommand } = props;
  const { items } = attach;
  const { text } = useDraft(key);
  const quote = useQuote(key);
  const [starting, setStarting] = useDraftState(starts, key);
  const pending = attach.sending || starting;
  const write = (next: string) => writeDraft(key, next);

  const mention = useMention({
    mention: props.mention,
    key,
    draft: text,
    write,
    field,
    delivered: attach.clearSent,
  });
  const goesAway = mention.to.length > 0;
  const written = wordsOf(text);
  const isTooLong = !goesAway && written.length > MAX_AGENT_MESSAGE;
  const suggested = useSuggestedDraft({
    suggestion: props.suggestion,
    draft: text,
    setDraft: write,
    blocked: busy || pending || goesAway,
  });

  const meanwhile = usePressedMeanwhile(key, !pending, (pressed) => {
    if (pressed === readDraft(key).text) submit();
    else if (goesAlone(key, pressed) && !pressed.trim().startsWith('/'))
      sendHere({ words: pressed.trim(), addressed: [] }, [], pressed);
  });

  function submit() {
    if (isHeld(key)) return;
    if (!goesAway && (pending || meanwhile.mustWait())) return meanwhile.press();
    const settled = mention.settle();
    const { to, words, named } = settled;
    // Names alone have just become pills: the message is yet to be written.
    if (!sendable({ words, items, quote, recipients: named ? [] : to })) return;
    const own = onCommand && norivaCommand(words, noriva);
    if (to.length > 0) sendAway(words, to);
    else if (own) {
      write(withoutCommand(readDraft(key).text));
      noriva[own]?.();
    } else if (!busy && !isTooLong) sendHere(settled, items);
  }

  async function sendAway(words: string, to: readonly Recipient[]) {
    attach.say([]);
    if (await sendingFrom(key, mention.send(words, to, items))) suggested.onSent();
  }

  async function sendHere(
    { words, addressed }: Pick<Settled, 'words' | 'addressed'>,
    items: AgentDraft['items'],
    sent = readDraft(key).text,
  ) {
    const command = onCommand && slashCommand(words, commands);
    // What the message carries stays as it is while it goes up, and the field with it. Words alone leave room for more.
    const setPending = command || items.length === 0 ? setStarting : attach.setSending;
    const send = async () => (command ? onCommand(command.text) : onSend({ words, items, draft: sent }));
    let isTaken = false;
    meanwhile.begin();
    attach.say([]);
    setPending(true);
    try {
      await sendingFrom(key, send());
      isTaken = true;
      suggested.onSent();
      const now = readDraft(key).text;
      write(now === sent ? '' : afterWords(now, words));
      clearRecipients(key, addressed);
      // A command carries nothing: the items wait for the next message.
      if (!command) attach.clearSent(items);
    } catch (failure) {
      attach.say([failureText(failure, t('agent.went-wrong'))]);
    } finally {
      setPending(false);
      meanwhile.settle(isTaken ? words : undefined);
    }
  }

  const filesFirst = useFilesFirst(key, attach, submit);

  return {
    text,
    mention,
    suggested,
    pending: pending || filesFirst.waits,
    waits: filesFirst.waits,
    isBlocked: goesAway ? mention.saving : busy || pending || isTooLong,
    error: isTooLong ? t('chat.message-too-long', { max: MAX_AGENT_MESSAGE }) : mention.error,
    canSend: sendable({ words: written, items, quote, recipients: mention.to }),
    submit: filesFirst.submit,
  };
}
