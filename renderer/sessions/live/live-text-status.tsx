/** What is said of the live text itself, above and below the lines. */
import type { ReactNode } from 'react';
import { Spinner } from '../../kit/feedback/spinner.tsx';
import { type MeetingFacts, useOfLiveMeeting } from '../../kit/live/live-meeting.ts';
import { LiveRing } from '../../kit/marks/live-ring.tsx';
import { t } from '../../kit/translator.ts';
import styles from './live-transcript.module.css';

interface StatusProps {
  meeting: MeetingFacts;
  /** There is no line yet. */
  isEmpty: boolean;
}

/** The words that may still change. */
export function GreyLine() {
  const partial = useOfLiveMeeting(({ meeting }) => meeting?.partial);
  return partial ? <p className={styles.grey}>{partial}</p> : null;
}

const useHasGreyLine = () => useOfLiveMeeting(({ meeting }) => Boolean(meeting?.partial));

const isDown = ({ liveTextDown, liveTextUnavailable }: MeetingFacts) =>
  liveTextDown === true && liveTextUnavailable === undefined;

export function LiveTextStatus({ meeting, isEmpty }: StatusProps) {
  const { liveText, liveTextUnavailable: language, state } = meeting;
  const isSilent = !useHasGreyLine() && isEmpty;
  if (!liveText && !isDown(meeting)) {
    return (
      <Status>
        {language ? t('live-meeting.text-unavailable', { language }) : t('live-meeting.after-meeting')}
      </Status>
    );
  }
  if (!isSilent) return null;
  const interrupted = interruptionOf(meeting);
  if (interrupted) return interrupted;
  if (state === 'ended') return <Status>{t('live-meeting.nothing-heard')}</Status>;
  return (
    <Status>
      <LiveRing />
      {t('live-meeting.listening')}
    </Status>
  );
}

export function EndStatus({ meeting, isEmpty }: StatusProps) {
  const isSilent = !useHasGreyLine() && isEmpty;
  if (meeting.paused && meeting.state !== 'ended') return <Status>{t('agents.paused')}</Status>;
  return isSilent ? null : interruptionOf(meeting);
}

function interruptionOf(meeting: MeetingFacts): ReactNode {
  if (isDown(meeting)) return <Status>{t('live-meeting.text-down')}</Status>;
  if (meeting.state !== 'reconnecting' || !meeting.liveText) return null;
  return (
    <Status>
      <Spinner />
      {t('live-meeting.reconnecting')}
    </Status>
  );
}

function Status({ children }: { children: ReactNode }) {
  return (
    <p className={styles.status} role="status">
      {children}
    </p>
  );
}
