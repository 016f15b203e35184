import { useEffect, useRef } from 'react';
import { isHeld } from '../../../composer/draft/send-holds.ts';
import { followChoices, takeWords } from '../../../conversation/requests/questions/question-choice-store.ts';
import { putBack } from '../../../conversation/withdrawal/put-back.ts';

/**
 * A question may be over while somebody still types on its card: it was answered elsewhere, or its turn has ended. The
 * words go on in the composer. `question` is the id of the one that is open.
 */
export function useUnreadAnswers(draftKey: string, question: string | undefined) {
  const asked = useRef(new Set<string>());
  useEffect(() => {
    if (question) asked.current.add(question);
    function handOver() {
      for (const id of asked.current) {
        const text = id === question || isHeld(draftKey) ? '' : takeWords(id);
        if (text) putBack(draftKey, { text, items: [] });
      }
    }
    handOver();
    return followChoices(handOver);
  }, [draftKey, question]);
}
