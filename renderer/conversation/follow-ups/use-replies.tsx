/** What a composer's next message follows up on: the message that was picked to reply to, or a question that waits. */
import { useEffect, useMemo, useRef, useState } from 'react';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import { useQuote, writeQuote } from '../../composer/draft/draft-store.ts';
import { leftToCore } from '../../composer/draft/message-drafts.ts';
import { replyInDraft } from '../../composer/replies/reply-in-draft.ts';
import {
  authorName,
  providerLookup,
  type ReplyTarget,
  routeOfReply,
} from '../../composer/replies/reply-target.ts';
import { type PlannedDraft, planSend, sendable } from '../../composer/sending/plan-send.ts';
import { useApi } from '../../kit/api.tsx';
import { t } from '../../kit/translator.ts';
import type { Replying } from '../replies/reply-context.ts';
import { type PendingAsk, pendingAsks } from './pending-asks.ts';
import { QuoteArea } from './quote-area.tsx';
import type { ReplyPlace } from './reply-places.ts';
import { type Answering, putBack, sendAnswer } from './send-answer.ts';

interface RepliesInputs extends Pick<Answering, 'draftKey' | 'failuresIn'> {
  /** Messages can be picked to reply to. */
  on: boolean;
  /** Questions are answered from here. */
  answers: boolean;
  /** The chat or conversation. */
  resetKey: string | undefined;
  conversations: readonly AgentConversationRow[];
  /** Keeps its identity while it says the same: every message of the view is drawn again when it changes. */
  elsewhere: (target: ReplyTarget) => ReplyPlace;
  groupChat: boolean;
  ask: PendingAsk | undefined;
  /** The composer's draft key, under which the picked message is kept too. */
  quoteKey: string;
}

export function useReplies(inputs: RepliesInputs) {
  const { on, answers, resetKey, ask, draftKey, quoteKey, failuresIn } = inputs;
  const api = useApi();
  const [note, setNote] = useState<string>();
  const place = on || answers ? resetKey : null;
  const [notedIn, setNotedIn] = useState(place);
  if (notedIn !== place) {
    setNotedIn(place);
    setNote(undefined);
  }
  const replying = useReplying(inputs, setNote);
  const target = replying?.target;
  const goesToAgent = target !== undefined && routeOfReply(target) === 'agent';

  /** Sends words as the answer to the question that waits. Absent for a draft that answers none. */
  function answerFor(session: string | undefined, draft: PlannedDraft) {
    if (!ask || session === undefined || planSend(draft, { ask: true }).kind !== 'ask') return undefined;
    const answering = { api, store: pendingAsks, chatId: session, draftKey, failuresIn, setNote };
    return (words: string) => leftToCore(quoteKey, words, sendAnswer(answering, ask, words));
  }

  function onPutBack(words: string) {
    if (draftKey !== undefined) putBack(draftKey, words);
    if (resetKey === undefined) return;
    const taskId = pendingAsks.dropRefused(resetKey);
    if (taskId !== undefined) api.chat.remove(resetKey, taskId).catch(() => {});
  }

  return {
    replying,
    placeholder: target
      ? t('proposals.reply.placeholder', { name: authorName(target.author) })
      : ask && t('proposals.ask.placeholder'),
    quote:
      note || ask?.refused !== undefined || target ? (
        <QuoteArea note={note} refused={ask?.refused} onPutBack={onPutBack} replying={replying} />
      ) : undefined,
    /** The message doesn't count against the week's allowance of the product AI. */
    exempt: target ? goesToAgent : ask !== undefined && resetKey !== undefined,

    /** Whether it is a new request to the product AI. */
    isQuestion(session: string | undefined, draft: PlannedDraft): boolean {
      const isForNoriva = !goesToAgent && (draft.to?.provider ?? 'noriva') === 'noriva';
      return sendable(draft) && isForNoriva && !answerFor(session, draft);
    },
    answerFor,
  };
}

function useReplying(
  { on, conversations, elsewhere, groupChat, quoteKey }: RepliesInputs,
  setNote: Answering['setNote'],
): Replying | undefined {
  const target = useQuote(quoteKey);
  const wasOn = useRef(on);
  useEffect(() => {
    if (wasOn.current && !on) writeQuote(quoteKey, undefined);
    wasOn.current = on;
  }, [on, quoteKey]);

  const offers = useMemo((): Replying => {
    const isAllowed = (place: ReplyPlace) => place === 'here' || (groupChat && place !== undefined);
    return {
      conversations,
      providerOf: providerLookup(conversations),
      allows: (message) => isAllowed(elsewhere(message)),
      pick(message) {
        const place = elsewhere(message);
        if (!isAllowed(place)) return;
        setNote(undefined);
        replyInDraft(quoteKey, message, place === 'here' ? undefined : place);
      },
      cancel: () => writeQuote(quoteKey, undefined),
    };
  }, [conversations, elsewhere, groupChat, quoteKey, setNote]);
  return useMemo(() => (on ? { ...offers, target } : undefined), [on, offers, target]);
}
