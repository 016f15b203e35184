import { useState } from 'react';
import type { MeetingNotesState } from '../../../main/meetings/meeting-notes-state.ts';
import { useApi } from '../../kit/api.tsx';
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { useExperiments } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import { agreeToNotes, declineNotes } from './answer-notes.ts';
import styles from './transcript-choice.module.css';
import { TranscriptChoice } from './transcript-choice.tsx';

interface MeetingExplainerProps {
  /** The request that was answered elsewhere: the core goes on asking until the answer has reached it. */
  answered?: number;
}

/** Asks for leave before the first meeting is heard, whenever the core wants that asked. */
export function MeetingExplainer({ answered }: MeetingExplainerProps) {
  const notes = useExperiments().meetingNotes;
  if (notes?.explain === undefined || notes.explain === answered) return null;
  return <Question key={notes.explain} notes={notes} />;
}

function Question({ notes }: { notes: MeetingNotesState }) {
  const { core } = useApi();
  const [isAnswered, setAnswered] = useState(false);
  const [picked, pick] = useState<MeetingNotesState['transcribe']>();
  if (isAnswered) return null;
  const choice = picked ?? notes.transcribe;
  const body = t('ui.meeting-body');
  return (
    <ConfirmSheet
      tone="primary"
      className={styles.explainer}
      title={t('ui.meeting-title')}
      body={notes.appAudioUnavailable ? `${body} ${t('first-run.meetings-all-sound')}` : body}
      cancel={t('ui.not-now')}
      confirm={t('ui.continue')}
      onCancel={() => {
        setAnswered(true);
        declineNotes(core);
      }}
      onConfirm={() => {
        setAnswered(true);
        agreeToNotes(core, choice);
      }}
    >
      <TranscriptChoice value={choice} onChoose={pick} unavailable={notes.liveTextUnavailable} />
    </ConfirmSheet>
  );
}
