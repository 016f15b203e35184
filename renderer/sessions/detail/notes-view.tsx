import type { ReactNode } from 'react';
import type { RecordingDetail } from '../../../main/library/records/session-detail.ts';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { useUnlessTyping } from '../../kit/page/use-unless-typing.ts';
import { processingCopy } from '../../kit/sessions/processing-copy.ts';
import type { SessionNames } from '../../kit/sessions/session-names.ts';
import { t } from '../../kit/translator.ts';
import { TranscriptionWithConsent } from '../consent/no-notes.tsx';
import { SessionNotes } from '../notes/session-notes.tsx';
import { typedNow } from '../notes/typed-notes.ts';
import { YourNotes } from '../notes/your-notes.tsx';
import { ProcessingState } from '../processing/processing-state.tsx';
import styles from './session-detail.module.css';
import type { useStarting } from './use-starting.ts';

interface NotesViewProps {
  detail: RecordingDetail;
  names: SessionNames;
  /** What the user typed during the meeting. */
  typed?: string;
  starting: ReturnType<typeof useStarting>;
  tools: ReactNode;
}

/** Notes that are being written are not shown beside those that they will replace. */
export function NotesView({ detail: newest, names, typed, starting, tools }: NotesViewProps) {
  const detail = useUnlessTyping(newest);
  const { session, notes } = detail;
  const { processing } = session;
  const written = (
    <SessionNotes notes={notes} fallbackSummary={session.summary} names={names} typed={typed} tools={tools} />
  );
  if (!processing) return written;
  const status = <NotesStatus detail={detail} starting={starting} />;
  if (notes.length === 0 || processingCopy(processing)?.moving) {
    return (
      <>
        {status}
        {typed?.trim() && (
          <div className={styles.typed}>
            <YourNotes text={typedNow(notes, typed)} />
          </div>
        )}
      </>
    );
  }
  return (
    <>
      <div className={styles.above}>{status}</div>
      {written}
    </>
  );
}

function NotesStatus({ detail: { session }, starting }: Pick<NotesViewProps, 'detail' | 'starting'>) {
  const { processing, liveEndedAt } = session;
  const { hasFailed, start } = starting;
  if (!processing) return null;
  const isWaitingMeeting = processing.stage === 'transcribing' && processing.waiting === true;
  const isFailedMeeting =
    processing.stage === 'failed' && processing.reason === 'generic' && liveEndedAt !== undefined;
  if (isWaitingMeeting || isFailedMeeting) {
    return (
      <TranscriptionWithConsent
        key={String(hasFailed)}
        processing={isFailedMeeting ? processing : undefined}
        hasFailed={hasFailed}
        onStart={start}
      />
    );
  }
  if (hasFailed && processingCopy(processing)?.action) return <StartError onRetry={start} />;
  return <ProcessingState processing={processing} onStart={start} />;
}

export function StartError({ onRetry }: { onRetry: () => void }) {
  return <ErrorNotice message={t('processing.start-failed')} onRetry={onRetry} />;
}
