/** What an agent left running beside its turns, and what of that has ended. */
import { instantOf } from '../../../main/base/values/instants.ts';
import type { BackgroundEnd, BackgroundTask } from '../../../main/conversation/threads/agent-info.ts';
import type { ConversationAgent } from '../../../main/conversation/threads/agent-providers.ts';
import { t } from '../../kit/translator.ts';
import { FINISHED_MS } from '../../work/tray/rules/tray-entries.ts';

export interface BackgroundRecord {
  tasks: readonly BackgroundTask[];
  /** The newest first. */
  ended: readonly BackgroundEnd[];
  provider: ConversationAgent;
  /** The computer's name, while it is offline. */
  offline?: string;
  /** Answers whether the back end took the stop. */
  onStop: (taskId: string) => Promise<boolean>;
}

/** Until when the line about background work shows. */
export function lineUntil({ tasks, ended: [newest] }: Pick<BackgroundRecord, 'tasks' | 'ended'>): number {
  if (tasks.length > 0) return Infinity;
  return (instantOf(newest?.endedAt) ?? -Infinity) + FINISHED_MS;
}

export function endWords(
  { outcome, cause }: Pick<BackgroundEnd, 'outcome' | 'cause'>,
  agent: string,
): string {
  if (outcome) return t(`agent.background.end.${outcome}`);
  if (cause && cause !== 'user') return t(`agent.background.end.${cause}`, { agent });
  return t('agent.background.end.stopped');
}
