import type { AgentSendOptions } from '../../../main/agents/messages/agent-send.ts';
import { type CarriedItem, sendFiles } from '../../composer/draft/carried-item.ts';
import { t } from '../../kit/translator.ts';

/** A file of a withdrawn message was uploaded for that message's thread, and no other can read it. */
export function onlyToItsOwnThread(items: readonly CarriedItem[]) {
  if (items.some(({ kind }) => kind === 'sent')) throw new Error(t('chat.queue.withdrawn-file-elsewhere'));
}

/** The files of a message to another agent's thread, to be spread into its options. */
export function filesOption(items: readonly CarriedItem[]): Pick<AgentSendOptions, 'files'> {
  onlyToItsOwnThread(items);
  const files = sendFiles(items);
  return files.length > 0 ? { files } : {};
}
