/*
 * Draws the controls for a session's recording: play or pause, skips, a seekable track and the
 * speed. It keeps no playback state of its own. What it shows comes from the audio object it is
 * given, and presses and keys go back to that object's functions. The position is a store that
 * just the track subscribes to, while the bar reads the plain values.
 */
import type { KeyboardEvent, MouseEvent } from 'react';
import { formatElapsed } from '../../../main/base/values/elapsed.ts';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { useStore } from '../../kit/data/store.ts';
import type { SessionAudio } from '../../kit/sessions/use-session-audio.ts';
import { t } from '../../kit/translator.ts';
import styles from './recording-player.module.css';

const SKIP_MS = 15_000;
const SEEK_STEP_MS = 5000;

/** The bar under which a session's recording is heard. */
export function PlayerBar({ audio }: { audio: SessionAudio }) {
  const { playing, loading, failed, speed, toggle, seekBy, cycleSpeed } = audio;
  // Serves as the button's label and usual hint. A failure replaces just the hint, so the label
  // still names what a press does.
  const play = playing ? t('player.pause') : t('player.play');
  return (
    <div className={styles.player}>
      <IconButton icon="back15" label={t('player.back')} onClick={() => seekBy(-SKIP_MS)} />
      <IconButton
        icon={playing ? 'pauseSolid' : 'playSolid'}
        label={play}
        hint={failed ? t('player.failed') : play}
        busy={loading}
        onClick={toggle}
      />
      <IconButton icon="forward15" label={t('player.forward')} onClick={() => seekBy(SKIP_MS)} />
      <Track audio={audio} />
      <button
        type="button"
        className={styles.speed}
        title={t('player.speed')}
        aria-label={t('player.speed-at', { speed })}
        onClick={cycleSpeed}
      >
        {speed}×
      </button>
    </div>
  );
}

/** The playback's bar. It is drawn by itself, since it moves all the time while the recording plays. */
function Track({ audio: { position, duration, seek, seekBy } }: { audio: SessionAudio }) {
  const time = useStore(position);
  // While the duration is 0 the bar stays empty instead of dividing by zero, and a time past the
  // end is held at full. 30 s of 120 s gives 0.25, drawn as 25%.
  const played = duration > 0 ? Math.min(1, time / duration) : 0;

  function press(event: MouseEvent<HTMLElement>) {
    // Measures the track itself, since the press may land on the rail or thumb inside it.
    const { left, width } = event.currentTarget.getBoundingClientRect();
    // `seek` takes a fraction, where `seekBy` takes milliseconds: a press 50 px into a 200 px
    // track seeks to 0.25. Just the main button counts.
    if (event.button === 0 && width > 0) seek((event.clientX - left) / width);
  }

  function pressKey(event: KeyboardEvent) {
    // Other keys leave before preventDefault, so Tab can still move the focus on.
    if (event.key !== 'ArrowRight' && event.key !== 'ArrowLeft') return;
    event.preventDefault();
    seekBy(event.key === 'ArrowRight' ? SEEK_STEP_MS : -SEEK_STEP_MS);
  }

  return (
    <>
      <span className={styles.time}>{formatElapsed(time)}</span>
      <div
        className={styles.track}
        role="slider"
        tabIndex={0}
        aria-label={t('player.seek')}
        aria-valuemin={0}
        aria-valuemax={Math.round(duration / 1000)}
        aria-valuenow={Math.round(time / 1000)}
        aria-valuetext={t('player.of', { time: formatElapsed(time), duration: formatElapsed(duration) })}
        onMouseDown={press}
        onKeyDown={pressKey}
      >
        <span className={styles.rail}>
          <span className={styles.played} style={{ width: `${played * 100}%` }} />
        </span>
        <span className={styles.thumb} style={{ left: `${played * 100}%` }} />
      </div>
      <span className={styles.time}>{formatElapsed(duration)}</span>
    </>
  );
}
