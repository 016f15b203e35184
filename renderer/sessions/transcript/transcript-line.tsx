import { type KeyboardEvent, memo, type RefCallback } from 'react';
import { formatElapsed } from '../../../main/base/values/elapsed.ts';
import { CoreResultVisible } from '../../conversation/reply-tools/measuring/measured-result.tsx';
import { formatTime } from '../../kit/formats/time.ts';
import { Popover } from '../../kit/layers/popover.tsx';
import { t } from '../../kit/translator.ts';
import { WhoSheet } from '../naming/who-sheet.tsx';
import { Speaker } from '../speakers/speaker.tsx';
import type { SpeakerShade } from '../speakers/speaker-shades.ts';
import type { Line } from './lines.ts';
import styles from './transcript-line.module.css';

interface TranscriptLineProps {
  line: Line;
  /** Who speaks, as the session's names have it. */
  label: string;
  shade: SpeakerShade;
  /** All speaker numbers of the same person, for a line whose speaker can be named. */
  speakerNos?: readonly number[];
  /** It is being heard. */
  playing: boolean;
  measure: RefCallback<HTMLElement>;
  /** Moves the recording to where the line begins. */
  onSeek?: (ms: number) => void;
  /** Lines are being picked: whether this is one of them. */
  picked?: boolean;
  onPick?: (line: Line) => void;
}

/** Thousands of them may be there: one is drawn again only when something of its own changed. */
export const TranscriptLine = memo(function TranscriptLine(props: TranscriptLineProps) {
  const { line, label, shade, speakerNos, playing, measure, onSeek, picked, onPick } = props;
  const { text, offsetMs, timestamp, audioId, resultVersion } = line.turn;
  const time = offsetMs === undefined ? formatTime(timestamp) : formatElapsed(offsetMs);
  const seek = onSeek && offsetMs !== undefined ? () => onSeek(offsetMs) : undefined;
  const who = (
    <>
      <Speaker name={label} shade={shade} />
      <span className={styles.name}>{label}</span>
    </>
  );

  const content = (
    <>
      <div className={styles.head}>
        {speakerNos ? (
          <Popover
            label={t('speakers.who-said', { name: label })}
            className={styles.sheet}
            trigger={({ open, toggle }) => (
              <button
                type="button"
                className={styles.who}
                title={t('speakers.who-said', { name: label })}
                aria-haspopup="dialog"
                aria-expanded={open}
                onClick={toggle}
              >
                {who}
              </button>
            )}
          >
            {(close, setLocked) => (
              <WhoSheet
                speakerNos={speakerNos}
                line={line}
                entry="avatar"
                close={close}
                setLocked={setLocked}
              />
            )}
          </Popover>
        ) : (
          <span className={styles.who}>{who}</span>
        )}
        {seek ? (
          <button type="button" className={styles.time} onClick={seek}>
            {time}
          </button>
        ) : (
          <time className={styles.time}>{time}</time>
        )}
      </div>
      <CoreResultVisible
        resultId={audioId}
        resultVersion={resultVersion}
        resultKind="transcript"
        nonempty={text.trim() !== ''}
      >
        {/* biome-ignore lint/a11y/useKeyWithClickEvents: the time does the same from the keyboard */}
        <p
          className={styles.text}
          data-seekable={seek !== undefined || undefined}
          onClick={unlessSelecting(seek)}
        >
          {text}
        </p>
      </CoreResultVisible>
    </>
  );

  const picking = onPick && {
    role: 'option',
    tabIndex: 0,
    'aria-selected': picked,
    onClick: () => onPick(line),
    onKeyDown(event: KeyboardEvent) {
      if (event.key !== 'Enter' && event.key !== ' ') return;
      event.preventDefault();
      onPick(line);
    },
  };
  return (
    <li ref={measure} className={styles.line} aria-current={playing || undefined} {...picking}>
      {content}
    </li>
  );
});

/** Somebody who marks words of a line wants the words. */
function unlessSelecting(act: (() => void) | undefined) {
  return act && (() => (document.getSelection()?.toString() === '' ? act() : undefined));
}
