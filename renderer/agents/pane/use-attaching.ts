import { useRef } from 'react';
import { useAttach } from '../../composer/attachments/use-attach.ts';
import { useAttachDrop } from '../../composer/attachments/use-attach-drop.tsx';
import { useAttachShortcut } from '../../composer/attachments/use-attach-shortcut.ts';
import { agentDraftKey } from '../../composer/draft/draft-keys.ts';
import type { AgentConversationViewProps } from './pane-inputs.ts';

/** The ways in which files get into the next message: dropped on the pane, or asked for from the application's menu. */
export function useAttaching({ sessionId, companion }: AgentConversationViewProps, possible: boolean) {
  const ref = useRef<HTMLDivElement>(null);
  const attach = useAttach(agentDraftKey(sessionId));
  const { handlers, overlay } = useAttachDrop(attach, possible);
  useAttachShortcut(() => ref.current, companion !== undefined, possible, attach.pick);
  return { attach, root: { ref, ...handlers }, overlay };
}
