/** What is known of sessions when something is to be done with them. */
import type { LibrarySession } from '../../../main/library/records/library-session.ts';
import type { RecordingDetail } from '../../../main/library/records/session-detail.ts';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import { pendingTranscript } from '../processing/pending-transcript.ts';

export interface SessionFacts {
  hasTranscript: boolean;
  hasNotes: boolean;
  hasAudio: boolean;
  /** A live meeting can be asked about before it has a transcript. */
  askable?: boolean;
}

export function detailFacts(detail: RecordingDetail): SessionFacts {
  const { session, notes, transcript, audioFileId } = detail;
  return {
    hasTranscript: transcript.turns.length > 0 && !pendingTranscript(detail),
    hasNotes: notes.length > 0 || session.summary !== undefined,
    hasAudio: audioFileId !== undefined,
  };
}

/** What can be done with a session, as far as a row of the list can tell. */
export function listedFacts(session: LibrarySession): Required<Omit<SessionFacts, 'askable'>> {
  const { processing, noSpeech, summary, durationMillis = 0 } = session;
  return {
    hasTranscript: !noSpeech && (!processing || processing.stage === 'writing_notes'),
    hasNotes: summary !== undefined || (!processing && !noSpeech),
    hasAudio: durationMillis > 0,
  };
}

export function sessionTarget({ id, title }: Pick<LibrarySession, 'id' | 'title'>): AskItem {
  return { kind: 'session', id, title };
}
