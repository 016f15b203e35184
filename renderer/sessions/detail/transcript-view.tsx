import type { ComponentProps } from 'react';
import type { RecordingDetail } from '../../../main/library/records/session-detail.ts';
import { Spinner } from '../../kit/feedback/spinner.tsx';
import { processingCopy } from '../../kit/sessions/processing-copy.ts';
import { t } from '../../kit/translator.ts';
import { pendingTranscript } from '../processing/pending-transcript.ts';
import { ProcessingState } from '../processing/processing-state.tsx';
import { SessionTranscript } from '../transcript/session-transcript.tsx';
import { StartError } from './notes-view.tsx';
import styles from './session-detail.module.css';
import type { useStarting } from './use-starting.ts';

interface TranscriptViewProps
  extends Omit<ComponentProps<typeof SessionTranscript>, 'sessionId' | 'firstPage'> {
  detail: RecordingDetail;
  starting: ReturnType<typeof useStarting>;
}

export function TranscriptView({ detail, starting, ...transcript }: TranscriptViewProps) {
  const { session, transcript: firstPage } = detail;
  const pending = pendingTranscript(detail);
  if (pending) {
    return starting.hasFailed && processingCopy(pending)?.action ? (
      <StartError onRetry={starting.start} />
    ) : (
      <ProcessingState processing={pending} onStart={starting.start} />
    );
  }
  const preview = firstPage.turns.length > 0 ? session.transcriptPreview : undefined;
  return (
    <>
      {preview && (
        <p className={styles.preview}>
          {preview.transcribing && <Spinner />}
          {t(preview.transcribing ? 'sessions.preview-transcribing' : 'sessions.preview-transcribe')}
        </p>
      )}
      <SessionTranscript {...transcript} sessionId={session.id} firstPage={firstPage} />
    </>
  );
}
