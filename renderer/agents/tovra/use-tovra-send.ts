import { useEffect } from 'react';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import { agentDraftKey } from '../../composer/draft/draft-keys.ts';
import { readDraft, writeDraft } from '../../composer/draft/draft-store.ts';
import { useApi } from '../../kit/api.tsx';
import { onLeaving } from '../../kit/page/last-word.ts';
import { useStableActions } from '../../kit/page/use-stable-actions.ts';
import { createTovraSends, type TovraSends } from './tovra-sends.ts';

/** By conversation. They outlast the panes. */
const known = new Map<string, TovraSends>();

function sendsTo(sessionId: string, chat: BridgeObject['chat']): TovraSends {
  const held = known.get(sessionId);
  if (held) return held;
  const key = agentDraftKey(sessionId);
  const giveBack = (text: string) =>
    writeDraft(key, [readDraft(key).text, text].filter(Boolean).join('\n\n'));
  const sends = createTovraSends({ chat, sessionId, giveBack });
  known.set(sessionId, sends);
  return sends;
}

export function forgetTovraSends() {
  for (const sends of known.values()) sends.forget();
  known.clear();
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
