import { conversationAttachments, conversationOutputs } from '../../conversation/files/conversation-files.ts';
import type { Library } from '../../library/library.ts';
import type { OutputConversation } from './output-sources.ts';

/** A conversation as its files are looked up in it; nothing for one with Tovra, which has no shared folder. */
export function outputConversation(
  conversation: Awaited<ReturnType<Library['getAgentConversation']>>,
): OutputConversation | undefined {
  if (!conversation || conversation.provider === 'tovra') return undefined;
  const { workspaceId, messages } = conversation;
  return {
    workspaceId,
    outputs: conversationOutputs(messages),
    attachments: conversationAttachments(messages),
  };
}
