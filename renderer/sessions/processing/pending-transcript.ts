import type { LibrarySession, Processing } from '../../../main/library/records/library-session.ts';
import type { TranscriptPage } from '../../../main/library/transcript/transcript-turn.ts';

interface Transcribed {
  session: Pick<LibrarySession, 'processing' | 'transcriptPreview'>;
  transcript: Pick<TranscriptPage, 'turns'>;
}

/** What stands in place of a session's transcript while there is none, or one that is about to be replaced. */
export function pendingTranscript({ session, transcript }: Transcribed): Processing | undefined {
  const { processing, transcriptPreview } = session;
  const hasTurns = transcript.turns.length > 0;
  if (!processing || processing.stage === 'writing_notes') return undefined;
  if (transcriptPreview && hasTurns) return undefined;
  return processing.stage === 'transcribing' || !hasTurns ? processing : undefined;
}
