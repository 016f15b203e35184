import type { ConversationStarted } from '../../../main/agents/threads/conversation-start.ts';
import { onThis } from '../formats/device-wording.ts';
import { t } from '../translator.ts';

/** The session that a start made, where nobody can be asked for a folder: it fails where the computer has none. */
export function startedSession(answer: ConversationStarted): string {
  if ('sessionId' in answer) return answer.sessionId;
  throw new Error(onThis(t('errors.no-shared-folder')));
}
