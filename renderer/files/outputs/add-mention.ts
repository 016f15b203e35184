import { stripId } from '../../composer/draft/carried-item.ts';
import { agentDraftKey } from '../../composer/draft/draft-keys.ts';
import { addToStrip } from '../../composer/draft/strip-store.ts';

interface MentionedFile {
  path: string;
  name: string;
  mime: string;
  bytes: number;
}

/** Puts a file of an agent's folder into the next message to it. Answers whether the draft took it. */
export function addMention(sessionId: string, { path, name, mime, bytes }: MentionedFile): boolean {
  const mention = { kind: 'mention' as const, id: stripId(), path, name, mime, bytes };
  return addToStrip(agentDraftKey(sessionId), [mention]).length === 0;
}
