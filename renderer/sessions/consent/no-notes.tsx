import type { Processing } from '../../../main/library/records/library-session.ts';
import { Button } from '../../kit/controls/button.tsx';
import { Empty } from '../../kit/feedback/empty.tsx';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { t } from '../../kit/translator.ts';
import { ProcessingState } from '../processing/processing-state.tsx';
import styles from './consent.module.css';
import { useAiDataSharing } from './use-ai-data-sharing.tsx';

/** A session without notes. Where consent is what was missing, it can be given here, for the next meetings. */
export function NoNotes() {
  const { on, ask, sheet } = useAiDataSharing();
  if (on !== false) return <Empty title={t('sessions.no-notes')} />;
  return (
    <>
      <ConsentOffer body={t('sessions.no-notes-sharing-off.body')} onTurnOn={() => ask(true)} />
      {sheet}
    </>
  );
}

interface TranscriptionWithConsentProps {
  processing?: Processing;
  /** The last start failed. */
  hasFailed: boolean;
  onStart: () => void;
}

const WAITING: Processing = { stage: 'waiting' };

/** A meeting whose recording is only transcribed with the user's consent: giving it starts the transcription. */
export function TranscriptionWithConsent(props: TranscriptionWithConsentProps) {
  const { processing = WAITING, hasFailed, onStart } = props;
  const { on, failed, reload, ask, sheet } = useAiDataSharing(onStart);
  if (failed) return <ErrorNotice message={t('settings.load-failed')} onRetry={reload} />;
  if (on !== false) {
    return on && hasFailed ? (
      <ErrorNotice message={t('processing.start-failed')} onRetry={onStart} />
    ) : (
      <ProcessingState processing={processing} onStart={on ? onStart : undefined} />
    );
  }
  const words = processing.stage === 'failed' ? 'body-retry' : 'body-waiting';
  return (
    <>
      <ConsentOffer
        body={t(`sessions.no-notes-sharing-off.${words}`)}
        problem={hasFailed ? t('processing.start-failed') : undefined}
        onTurnOn={() => ask(true)}
      />
      {sheet}
    </>
  );
}

function ConsentOffer({ body, problem, onTurnOn }: { body: string; problem?: string; onTurnOn: () => void }) {
  return (
    <div className={styles.offer}>
      <strong>{t('sessions.no-notes-sharing-off.title')}</strong>
      <p>{body}</p>
      {problem && <InlineError>{problem}</InlineError>}
      <Button kind="primary" size="small" onClick={onTurnOn}>
        {t('sessions.no-notes-sharing-off.turn-on')}
      </Button>
    </div>
  );
}
