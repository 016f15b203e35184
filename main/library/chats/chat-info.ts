/** What the list needs of a chat's log is learnt once and kept, so that the list never reads one. */
import { isDeepStrictEqual } from 'node:util';
import { present, unlessEmpty } from '../../base/values/stored-values.ts';
import { isUserAuthor } from '../../conversation/events/session-event.ts';
import type { SessionRecord } from '../../conversation/events/session-record.ts';
import { referencesIn } from '../../conversation/message/reference-tokens.ts';
import type { LibraryScope } from '../mirror/scope.ts';
import type { ChatInfo } from '../records/mapping/map-chat.ts';
import { preview } from '../records/mapping/preview.ts';
import type { TranscriptTurn } from '../transcript/transcript-turn.ts';
import { transcriptTurns } from '../transcript/transcript-turns.ts';

export function needsReading({ chatInfo }: LibraryScope, { id, updateTime = '' }: SessionRecord): boolean {
  const known = chatInfo.get(id);
  return !known || (!known.messages && updateTime > known.updated);
}

/** Answers whether anything new was learnt. */
export function rememberChat(scope: LibraryScope, { id, updateTime = '' }: SessionRecord): boolean {
  const { chatInfo } = scope;
  const isUsers = ({ author = '' }: TranscriptTurn) => isUserAuthor(author);
  const turns: TranscriptTurn[] = [];
  // A log may go on for years after the first words.
  for (const events of scope.store.eventPortions(id)) {
    turns.push(...transcriptTurns(events));
    if (turns.some(isUsers)) break;
  }
  const first = turns.find(isUsers)?.text;
  const learnt = present<ChatInfo>({
    updated: updateTime,
    messages: turns.length > 0,
    first: preview(first),
    references: unlessEmpty(referencesIn(first ?? '')),
  });
  if (isDeepStrictEqual(learnt, chatInfo.get(id))) return false;
  chatInfo.save([[id, learnt]]);
  return true;
}
