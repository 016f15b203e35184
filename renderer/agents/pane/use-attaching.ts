import { useEffect, useRef } from 'react';
import { useAttach } from '../../composer/attachments/use-attach.ts';
import { useAttachDrop } from '../../composer/attachments/use-attach-drop.tsx';
import { useAttachShortcut } from '../../composer/attachments/use-attach-shortcut.ts';
import { stripId, stripOf } from '../../composer/draft/carried-item.ts';
import { agentDraftKey } from '../../composer/draft/draft-keys.ts';
import { addToStrip } from '../../composer/draft/strip-store.ts';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import type { AgentConversationViewProps } from './pane-inputs.ts';

/** The ways in which files get into the next message: dropped on the pane, or asked for from the application's menu. */
export function useAttaching({ sessionId, companion }: AgentConversationViewProps, possible: boolean) {
  const ref = useRef<HTMLDivElement>(null);
  const attach = useAttach(agentDraftKey(sessionId));
  const { handlers, overlay } = useAttachDrop(attach, possible);
  useAttachShortcut(() => ref.current, companion !== undefined, possible, attach.pick);
  return { attach, root: { ref, ...handlers }, overlay };
}

/** What the window hands in goes into the next message once, and stays out when the user takes it out. */
export function useHandedAttachment(sessionId: string, attachment: AskItem | undefined) {
  const added = useRef<{ sessionId: string; attachment?: AskItem }>(undefined);
  useEffect(() => {
    if (added.current?.sessionId === sessionId && added.current.attachment === attachment) return;
    added.current = { sessionId, attachment };
    const item = attachment && stripOf(attachment);
    if (item) addToStrip(agentDraftKey(sessionId), [{ ...item, id: stripId() }]);
  }, [sessionId, attachment]);
}
