/** What the shell holds while a dictation runs, and just after. */
import { Icon } from '../../kit/icons/icon.tsx';
import { useBar } from '../bar.ts';
import { t } from '../translator.ts';
import { secondsUntil, unanswered, useAfter, useClockReading } from '../waiting.ts';
import { Level, StillLevel } from './level.tsx';
import styles from './shell.module.css';
import { type Capsule, clockOf } from './shell-state.ts';

/** A text that comes at once needs no sign that it is on its way. */
const SHIMMER_AFTER_MS = 250;

/**
 * Draws nothing for the kinds 'none' and 'cancelled'. While listening, the meter shows dots until
 * something is heard, then follows the voice.
 */
export function CapsuleParts({ capsule }: { capsule: Capsule }) {
  switch (capsule.kind) {
    case 'hold':
    case 'handsfree': {
      // The same condition as in the dock, which makes its area hittable for these buttons; change
      // both together.
      const hasButtons = capsule.kind === 'handsfree' && !capsule.ring;
      return (
        <>
          {capsule.ring && <RingMark />}
          {hasButtons && <CapsuleButton does="cancel" />}
          <Level mode={capsule.armed ? 'dots' : 'live'} />
          {capsule.kind === 'handsfree' && <Clock />}
          {hasButtons && <CapsuleButton does="stop" />}
        </>
      );
    }
    case 'processing':
      return <ProcessingParts ring={capsule.ring} />;
    case 'auto-send':
      return <AutoSendParts until={capsule.until} />;
    default:
      return null;
  }
}

/**
 * The name serves three ends: the style, the spoken label and the method called on the bridge, so
 * it has to exist in all of them.
 */
function CapsuleButton({ does }: { does: 'cancel' | 'stop' }) {
  const { bridge } = useBar();
  return (
    <button
      type="button"
      className={styles[does]}
      aria-label={t(`dictation-bar.${does}`)}
      onClick={() => unanswered(bridge[does]())}
    >
      {does === 'cancel' && <Icon name="close" />}
    </button>
  );
}

function RingMark() {
  return (
    <span className={styles.ringMark} role="img" aria-label={t('dictation.settings.ring.title')}>
      <Icon name="norivaRing" />
    </span>
  );
}

/** The time of this dictation as something reads it: only another reading draws anything. */
function useElapsed<Reading>(read: (elapsedMs: number) => Reading): Reading {
  // A function and not a value: it is called at each reading, so a start that arrives in between
  // counts without a new drawing.
  const { latest } = useBar().core;
  return useClockReading((now) => {
    const { startedAt, elapsedMs } = latest();
    // Until the start is known, the elapsed time of the state is used as it is. With a start at
    // 1,000 and a clock at 571,000 the reading is 570,000, where the countdown begins at 30.
    return read(startedAt === undefined ? elapsedMs : now - startedAt);
  }, 250);
}

function Clock() {
  const seconds = useElapsed(clockOf);
  // Compared with undefined because 0 is a second to be shown.
  if (seconds === undefined) return null;
  return (
    <span className={styles.clock} role="timer">
      {seconds}
    </span>
  );
}

function ProcessingParts({ ring }: { ring: boolean }) {
  const shimmer = useAfter(SHIMMER_AFTER_MS);
  return (
    <>
      {ring && <RingMark />}
      <Level mode={shimmer ? 'shim' : 'flat'} />
    </>
  );
}

/**
 * The end is a moment and not a duration, so the seconds left come out right however late a
 * reading is. The ring's mark is drawn without a condition, as this capsule carries no ring flag.
 */
function AutoSendParts({ until }: { until: number }) {
  const seconds = useClockReading((now) => secondsUntil(until, now), 100);
  return (
    <>
      <RingMark />
      <span className={styles.countdown} role="status">
        {t('dictation-bar.auto-send.countdown', { seconds })}
      </span>
    </>
  );
}

export function PillParts() {
  return (
    <>
      <span className={styles.recording} />
      <StillLevel />
    </>
  );
}
