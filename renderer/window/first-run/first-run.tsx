import { useState } from 'react';
import type { MeetingTranscribe } from '../../../main/meetings/meeting-notes-state.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { useExperiments } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import { agreeToNotes, declineNotes } from '../../sessions/transcript-choice/answer-notes.ts';
import { MeetingExplainer } from '../../sessions/transcript-choice/meeting-explainer.tsx';
import { Stage } from '../stage/stage.tsx';
import { Agents } from './agents.tsx';
import styles from './first-run.module.css';
import { Intro } from './intro.tsx';
import { Meetings } from './meetings.tsx';

type StepName = 'intro' | 'meetings' | 'agents';

export function FirstRun({ onDone }: { onDone: () => void }) {
  const { core } = useApi();
  const { flags, meetingCapture, meetingNotes: notes } = useExperiments();
  const [current, setCurrent] = useState<StepName>('intro');
  const [answered, setAnswered] = useState<{ request?: number }>();
  const steps: StepName[] = meetingCapture ? ['intro', 'meetings', 'agents'] : ['intro', 'agents'];
  const at = Math.max(0, steps.indexOf(current));
  const previous = steps[at - 1];
  // Until the flags are known, nobody knows how many steps there are.
  const isSettled = Object.keys(flags).length > 0;
  const next = () => setCurrent(steps[at + 1] ?? 'agents');

  function answer(proceed: boolean, choice: MeetingTranscribe) {
    setAnswered({ request: notes?.explain });
    if (proceed) agreeToNotes(core, choice);
    else declineNotes(core);
    next();
  }

  return (
    <>
      <Stage key={steps[at]} wide onBack={previous && (() => setCurrent(previous))}>
        <p className={styles.place}>
          {isSettled && t('first-run.step', { at: at + 1, count: steps.length })}
        </p>
        {steps[at] === 'intro' && <Intro ready={isSettled} meetings={meetingCapture} onNext={next} />}
        {steps[at] === 'meetings' && (
          <Meetings
            initial={notes?.transcribe ?? 'live'}
            unavailable={notes?.liveTextUnavailable}
            allSound={notes?.appAudioUnavailable === true}
            asksForMic={notes?.explain !== undefined}
            onAnswer={answer}
          />
        )}
        {steps[at] === 'agents' && <Agents onDone={onDone} />}
        <Button kind="quiet" onClick={onDone}>
          {t('first-run.skip')}
        </Button>
      </Stage>
      {(answered || !meetingCapture) && <MeetingExplainer answered={answered?.request} />}
    </>
  );
}
