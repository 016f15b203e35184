import { useEffect, useMemo } from 'react';
import { agentDraftKey } from '../../composer/draft/draft-keys.ts';
import { readDraft, writeDraft } from '../../composer/draft/draft-store.ts';
import { sameAccountCheck } from '../../composer/draft/send-holds.ts';
import { useApi } from '../../kit/api.tsx';
import { onLeaving } from '../../kit/page/last-word.ts';
import { useStableActions } from '../../kit/page/use-stable-actions.ts';
import { createTovraSends, type TovraSends } from './tovra-sends.ts';

/** A refused message that still shows when the pane goes returns to the conversation's draft. */
export function useTovraSend(sessionId: string, onEnded: () => void): TovraSends {
  const { chat } = useApi();
  const told = useStableActions({ onEnded });
  const sends = useMemo(() => {
    const key = agentDraftKey(sessionId);
    const isSameAccount = sameAccountCheck();
    function giveBack(text: string) {
      if (isSameAccount()) writeDraft(key, [readDraft(key).text, text].filter(Boolean).join('\n\n'));
    }
    return createTovraSends({ chat, sessionId, onEnded: told.onEnded, giveBack });
  }, [chat, sessionId, told]);
  useEffect(() => sends.watch(), [sends]);
  useEffect(() => onLeaving(sends.returnRefused), [sends]);
  return sends;
}
