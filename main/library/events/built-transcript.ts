/**
 * A page of a transcript is cut from all its rows, and a long one takes a tenth of a second to build. The one that
 * was read last is kept until its log is written to.
 */
import { createHash } from 'node:crypto';
import { language } from '../../../catalogs/app-language.ts';
import type { SessionEvent } from '../../conversation/events/session-event.ts';
import { inSlices, type LibraryScope, letOthersWork, type MadeOfLog } from '../mirror/scope.ts';
import { hashOf, revisionOf } from '../transcript/transcript-pages.ts';
import type { TranscriptTurn } from '../transcript/transcript-turn.ts';
import { transcriptSteps } from '../transcript/transcript-turns.ts';
import { loadWhole, madeOf, storedLog } from './event-log.ts';

const ROWS_AT_A_TIME = 1000;

export interface BuiltTranscript {
  log: MadeOfLog;
  /** What the rows were made of. */
  events: readonly SessionEvent[];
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
  await loadWhole(scope, sessionId);
  const events = storedLog(scope, sessionId);
  const built = { log: madeOf(scope, sessionId), events, isChat, language };
  const steps = transcriptSteps(events, isChat ? undefined : owner, isChat);
  let step = steps.next();
  while (!step.done) {
    await letOthersWork(scope);
    step = steps.next();
  }
  const rows = step.value;
  const hash = createHash('sha1');
  await inSlices(scope, rows, ROWS_AT_A_TIME, (slice) => void hashOf(slice, hash));
  scope.transcript = { ...built, rows, revision: revisionOf(rows, hash) };
  return scope.transcript;
}
