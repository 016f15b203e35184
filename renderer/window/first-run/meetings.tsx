import { useState } from 'react';
import type { MeetingTranscribe } from '../../../main/meetings/meeting-notes-state.ts';
import { Button } from '../../kit/controls/button.tsx';
import { t } from '../../kit/translator.ts';
import { TranscriptChoice } from '../../sessions/transcript-choice/transcript-choice.tsx';
import { Step } from '../stage/step.tsx';
import styles from './first-run.module.css';
import { NextStep } from './rows.tsx';

interface MeetingsProps {
  initial: MeetingTranscribe;
  /** The account's language, where live text doesn't follow it. */
  unavailable?: string;
  /** The notes hear everything that the computer plays. */
  allSound: boolean;
  asksForMic: boolean;
  onAnswer: (proceed: boolean, choice: MeetingTranscribe) => void;
}

export function Meetings({ initial, unavailable, allSound, asksForMic, onAnswer }: MeetingsProps) {
  const [choice, choose] = useState(initial);
  return (
    <Step title={t('ui.meeting-title')} note={t('first-run.meetings-body')}>
      {allSound && <p className={styles.note}>{t('first-run.meetings-all-sound')}</p>}
      <TranscriptChoice value={choice} onChoose={choose} unavailable={unavailable} />
      <NextStep note={asksForMic ? t('first-run.meetings-note') : undefined}>
        <Button kind="primary" size="large" onClick={() => onAnswer(true, choice)}>
          {t(asksForMic ? 'first-run.meetings-allow' : 'first-run.continue')}
        </Button>
        {asksForMic && (
          <Button size="large" onClick={() => onAnswer(false, choice)}>
            {t('ui.not-now')}
          </Button>
        )}
      </NextStep>
    </Step>
  );
}
