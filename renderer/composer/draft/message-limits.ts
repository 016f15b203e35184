/** How many items of each kind a message takes, and how its box says so. */
import { MAX_AGENT_FILES } from '../../../main/bridge/limits.ts';
import { COMPOSITION_LIMITS } from '../../../main/conversation/contract/limits.ts';
import type { ReferenceKind } from '../../../main/conversation/message/item-reference.ts';
import { LIMIT_TEXT } from '../../kit/attachments/attachment-limits.ts';
import { t } from '../../kit/translator.ts';

export const MOST: Readonly<Record<ReferenceKind, number>> = {
  todo: COMPOSITION_LIMITS.todos,
  session: COMPOSITION_LIMITS.sources,
  file: MAX_AGENT_FILES,
};

export function fullText(kind: ReferenceKind): string {
  if (kind === 'file') return t(LIMIT_TEXT, { max: MOST.file });
  return t(kind === 'todo' ? 'chat.plus-todos-full' : 'chat.plus-sessions-full', { count: MOST[kind] });
}
