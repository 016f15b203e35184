import type { ReactNode } from 'react';
import styles from './speech-line.module.css';

/** Half the height of the sound at each beat, from the middle outwards: phrases with a breath between them. */
const SPEECH = [
  3, 7, 12, 9, 14, 10, 5, 8, 4, 1, 1, 4, 9, 15, 11, 17, 12, 7, 10, 5, 2, 1, 1, 3, 6, 10, 7, 12, 16, 10, 13, 8,
  4, 6, 3, 1, 1, 1, 5, 9, 6, 11, 8, 13, 9, 4, 2, 1, 3, 7, 10, 6, 8, 4, 2, 1, 1, 2, 5, 8, 5, 7, 3, 1,
];
const BEAT = 7;

/** The lines that come of it, each word as long as it would be written. */
const LINES = [
  [26, 44, 12, 34, 58, 20, 38, 10, 46, 28, 52, 16, 34, 22],
  [40, 10, 30, 52, 18, 26, 48, 14, 36, 24, 42, 12, 30, 40],
  [14, 36, 48, 22, 32, 12, 44, 26, 18, 54, 30, 38, 10, 24],
];
const LINE_HEIGHT = 12;
const BLANK = 9;

/** From the middle to the first sound, and to the first word. */
const CLEAR = 46;
const HALF = CLEAR + SPEECH.length * BEAT;

const sound = SPEECH.map((height, beat) => `M${-CLEAR - beat * BEAT} ${-height}v${2 * height}`).join('');
const text = LINES.map((words, line) => {
  let end = CLEAR;
  return words
    .map((length) => {
      const start = end;
      end += length + BLANK;
      return `M${start} ${(line - 1) * LINE_HEIGHT}h${length}`;
    })
    .join('');
}).join('');

interface SpeechLineProps {
  /** Stands where speech becomes text. */
  children: ReactNode;
}

/** Speech comes in from the left and goes on as text. It moves while something on the stage around it is under way. */
export function SpeechLine({ children }: SpeechLineProps) {
  return (
    <div className={styles.speech}>
      <div className={styles.line}>
        <svg viewBox={`${-HALF} -20 ${2 * HALF} 40`} width={2 * HALF} height={40} aria-hidden="true">
          <path d={sound} />
          <path d={text} />
        </svg>
      </div>
      {children}
    </div>
  );
}
