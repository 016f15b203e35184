/**
 * A page of a transcript is cut from all its rows, and a long one takes a tenth of a second to build. The one that
 * was read last is kept until its log is written to.
 */
import { language } from '../../../catalogs/app-language.ts';
import { type LibraryScope, letOthersWork, type MadeOfLog } from '../mirror/scope.ts';
import { revisionOf } from '../transcript/transcript-pages.ts';
import type { TranscriptTurn } from '../transcript/transcript-turn.ts';
import { transcriptSteps } from '../transcript/transcript-turns.ts';
import { loadLog, madeOf, storedLog } from './event-log.ts';

export interface BuiltTranscript {
  log: MadeOfLog;
  isChat: boolean;
  /** Steps and refusals are put into words as the rows are built. */
  language: string;
  rows: readonly TranscriptTurn[];
  revision: string;
}

export async function builtTranscript(
  scope: LibraryScope,
  sessionId: string,
  owner: string,
): Promise<BuiltTranscript> {
  const isChat = scope.sessions.get(sessionId)?.sessionType === 'chat';
  const kept = scope.transcript;
  if (kept?.log === madeOf(scope, sessionId) && kept.isChat === isChat && kept.language === language)
    return kept;
  await loadLog(scope, sessionId);
  const log = madeOf(scope, sessionId);
  const built = { log, isChat, language };
  const steps = transcriptSteps(storedLog(scope, sessionId), isChat ? undefined : owner, isChat);
  let step = steps.next();
  while (!step.done) {
    await letOthersWork(scope);
    step = steps.next();
  }
  const rows = step.value;
  await letOthersWork(scope);
  scope.transcript = { ...built, rows, revision: revisionOf(rows) };
  return scope.transcript;
}
