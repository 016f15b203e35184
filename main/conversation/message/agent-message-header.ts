/*
 * Reads untyped chat metadata into a header, or into undefined when it is no agent message. The
 * text is read separately but depends on the same check.
 */
import { filledText, oneOf, present, recordOf, textOf } from '../../base/values/stored-values.ts';

const END_OUTCOMES = ['completed', 'failed', 'stopped'] as const;

/** Marks a line of the product AI's chat as a message from an agent conversation, or as the end of its work. */
export interface AgentMessageHeader {
  messageId: string;
  conversationId: string;
  kind: 'message' | 'end';
  needsReply: boolean;
  outcome?: (typeof END_OUTCOMES)[number];
}

export function agentMessageOf(metadata: unknown): AgentMessageHeader | undefined {
  const header = recordOf(recordOf(metadata).agentMessage);
  const messageId = textOf(header.messageId);
  const conversationId = textOf(header.conversationId);
  const kind = oneOf(['message', 'end'], header.kind);
  // Both ids and a known kind are required. The other fields fall back: needsReply is true only
  // for a real true, and an unknown outcome is left out.
  if (messageId === undefined || conversationId === undefined || !kind) return undefined;
  return present<AgentMessageHeader>({
    messageId,
    conversationId,
    kind,
    needsReply: header.needsReply === true,
    outcome: oneOf(END_OUTCOMES, header.outcome),
  });
}

export function agentMessageTextOf(metadata: unknown): string | undefined {
  const text = filledText(recordOf(recordOf(metadata).agentMessage).text);
  // The header decides first, so text under an unknown kind is never returned.
  return agentMessageOf(metadata) && text;
}
