/*
 * Draws the alert shown when note-taking could not begin. The problem's kind picks a catalog key
 * from one table, which serves for the heading and, with a suffix, for the paragraph below it. The
 * buttons hand their action names to the core, so the card keeps no state of its own.
 */
import type { StartProblem } from '../../../main/live/panel/panel-messages.ts';
import { Dot } from '../../kit/feedback/dot.tsx';
import { t } from '../bridge.ts';
import { SmallButton } from '../controls/small-button.tsx';
import styles from './cards.module.css';

/**
 * Each key needs a second catalog entry ending in `-detail`: `microphoneDenied` reads both
 * `meeting-panel.problem-mic-denied` and `meeting-panel.problem-mic-denied-detail`.
 */
const WORDS = {
  microphoneDenied: 'meeting-panel.problem-mic-denied',
  microphoneMissing: 'meeting-panel.problem-mic-missing',
  systemAudio: 'meeting-panel.problem-system',
  unforeseen: 'meeting-panel.problem-unforeseen',
} as const;

/** Why notes didn't start. */
export function ProblemCard({ problem }: { problem: StartProblem }) {
  // `microphoneMissing` and `systemAudio` match neither condition below, so they offer just the
  // button that closes the card.
  return (
    <div className={styles.problem} role="alert">
      <h1>
        <Dot tone="warning" />
        {t(WORDS[problem])}
      </h1>
      <p>{t(`${WORDS[problem]}-detail`)}</p>
      <div>
        {problem === 'microphoneDenied' && (
          <>
            <SmallButton kind="primary" text="meeting-panel.open-settings" does="microphoneSettings" />
            <SmallButton text="meeting-panel.start-now" does="retry" />
          </>
        )}
        {problem === 'unforeseen' && (
          <SmallButton kind="primary" text="meeting-panel.start-now" does="retry" />
        )}
        <SmallButton text="meeting-panel.not-now" does="close" />
      </div>
    </div>
  );
}
