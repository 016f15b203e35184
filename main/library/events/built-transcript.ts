/**
 * A page of a transcript is cut from all its rows, and a long one takes a tenth of a second to build. The one that
 * was read last is kept until its log is written to: a live frame or a speaker's new name leaves the mark as it is.
 */
import { language } from '../../../catalogs/app-language.ts';
import { chatTurns } from '../chats/running-turn.ts';
import type { LibraryScope } from '../mirror/scope.ts';
import { revisionOf } from '../transcript/transcript-pages.ts';
import type { TranscriptTurn } from '../transcript/transcript-turn.ts';
import { transcriptTurns } from '../transcript/transcript-turns.ts';
import { storedLog } from './event-log.ts';

export interface BuiltTranscript {
  sessionId: string;
  isChat: boolean;
  /** Steps and refusals are put into words as the rows are built. */
  language: string;
  rows: readonly TranscriptTurn[];
  revision: string;
}

export function builtTranscript(scope: LibraryScope, sessionId: string, owner: string): BuiltTranscript {
  const isChat = scope.sessions.get(sessionId)?.sessionType === 'chat';
  const kept = scope.transcript;
  if (kept?.sessionId === sessionId && kept.isChat === isChat && kept.language === language) return kept;
  const events = storedLog(scope, sessionId);
  const rows = isChat ? chatTurns(events) : transcriptTurns(events, owner);
  scope.transcript = { sessionId, isChat, language, rows, revision: revisionOf(rows) };
  return scope.transcript;
}
