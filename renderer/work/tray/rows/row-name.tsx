/*
 * Draws a conversation's name from its tray name, adding the separate parts of provider and title
 * only while proposals are on; otherwise the spread adds nothing.
 */
import type { AgentConversationRow } from '../../../../main/conversation/threads/conversation-row.ts';
import { ThreadName } from '../../../conversation/messages/thread-name.tsx';
import { nameParts } from '../../../kit/threads/agent-names.ts';
import { trayName } from '../rules/row-words.ts';

export function RowName({ row, proposalsOn }: { row: AgentConversationRow; proposalsOn: boolean }) {
  return (
    <ThreadName name={trayName(row, proposalsOn)} {...(proposalsOn && nameParts(row.provider, row.title))} />
  );
}
