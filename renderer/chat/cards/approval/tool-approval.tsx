import type { HeldApproval } from '../../../../main/chat/chat-send.ts';
import { useProposalsOn } from '../../../kit/status/proposals.ts';
import { mailOf } from './approval-rules.ts';
import { MailPreview } from './mail-preview.tsx';
import { PlainApproval } from './plain-approval.tsx';
import { useApproval } from './use-approval.ts';

interface ToolApprovalProps {
  sessionId: string;
  /** Key the component by its event and its call. */
  card: HeldApproval;
}

/** The product AI asks before it acts: to approve what it has prepared, to pick an option, or to answer in words. */
export function ToolApproval({ sessionId, card }: ToolApprovalProps) {
  const approval = useApproval(sessionId, card);
  const mail = useProposalsOn() && !card.ask.freeText ? mailOf(card) : undefined;
  return mail ? <MailPreview approval={approval} mail={mail} /> : <PlainApproval approval={approval} />;
}
