import { useEffect, useRef } from 'react';
import type { ConversationMessage } from '../../../../main/conversation/message-list/conversation-message.ts';
import { isHeld } from '../../../composer/draft/send-holds.ts';
import { followChoices, takeWords } from '../../../conversation/requests/questions/question-choice-store.ts';
import { putBack } from '../../../conversation/withdrawal/put-back.ts';
import { answersTo } from '../rules/thread-turns.ts';

/**
 * A question may be over while somebody still types on its card: it was answered elsewhere, or its turn has ended. The
 * words go on in the composer, unless they were the answer and only nobody said so. `question` is the id of the one
 * that is open.
 */
export function useUnreadAnswers(
  draftKey: string,
  question: string | undefined,
  messages: readonly ConversationMessage[],
) {
  const asked = useRef(new Set<string>());
  useEffect(() => {
    if (question) asked.current.add(question);
    function handOver() {
      for (const id of asked.current) {
        const text = id === question || isHeld(draftKey) ? '' : takeWords(id, () => answersTo(messages, id));
        if (text) putBack(draftKey, { text, items: [] });
      }
    }
    handOver();
    return followChoices(handOver);
  }, [draftKey, question, messages]);
}
