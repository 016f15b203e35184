import { useEffect } from 'react';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import { agentDraftKey } from '../../composer/draft/draft-keys.ts';
import { readDraft, writeDraft } from '../../composer/draft/draft-store.ts';
import { sameAccountCheck } from '../../composer/draft/send-holds.ts';
import { useApi } from '../../kit/api.tsx';
import { onLeaving } from '../../kit/page/last-word.ts';
import { useStableActions } from '../../kit/page/use-stable-actions.ts';
import { createTovraSends, type TovraSends } from './tovra-sends.ts';

/** By conversation. They outlast the panes. */
const known = new Map<string, { sends: TovraSends; isSameAccount: () => boolean }>();

function sendsTo(sessionId: string, chat: BridgeObject['chat']): TovraSends {
  const held = known.get(sessionId);
  if (held?.isSameAccount()) return held.sends;
  const key = agentDraftKey(sessionId);
  const isSameAccount = sameAccountCheck();
  function giveBack(text: string) {
    if (isSameAccount()) writeDraft(key, [readDraft(key).text, text].filter(Boolean).join('\n\n'));
  }
  const sends = createTovraSends({ chat, sessionId, giveBack });
  known.set(sessionId, { sends, isSameAccount });
  return sends;
}

/** A refused message that still shows when the pane goes returns to the conversation's draft. */
export function useTovraSend(sessionId: string, onEnded: () => void): TovraSends {
  const { chat } = useApi();
  const told = useStableActions({ onEnded });
  const sends = sendsTo(sessionId, chat);
  useEffect(() => sends.watch(told.onEnded), [sends, told]);
  useEffect(() => onLeaving(sends.returnRefused), [sends]);
  return sends;
}
