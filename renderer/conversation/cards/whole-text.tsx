/**
 * What somebody is about to allow or to send. Nobody approves what they can't see: it stands there whole, and scrolls
 * under a bar that shows from the start. Blanks could still push its end out of sight, so a long run of them is named,
 * and so are characters that hide, or that turn the order of others.
 */
import type { ReactNode } from 'react';
import { asItStands } from '../../../main/base/values/text.ts';
import { t } from '../../kit/translator.ts';
import styles from './whole-text.module.css';

const MOST_BLANKS = 32;
const MOST_LINE_BREAKS = 3;
/** Some characters that no language counts among its spaces leave nothing but room as well. */
const BLANKS = /([\s\u115f\u1160\u2800\u3164\uffa0]{4,})/;

interface WholeTextProps {
  children: ReactNode;
  code?: boolean;
}

export function WholeText({ children, code }: WholeTextProps) {
  const isPlain = typeof children === 'string';
  const look = code ? 'code' : isPlain && 'plain';
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls
    <div className={styles.whole} data-look={look || undefined} tabIndex={0}>
      {isPlain ? <NamedBlanks text={children} /> : children}
    </div>
  );
}

export function NamedBlanks({ text }: { text: string }) {
  const pieces = asItStands(text).split(BLANKS);
  return pieces.map((piece, place) => {
    if (place % 2 === 0 || !isLongRun(piece)) return piece;
    const lineBreak = piece.includes('\n') && '\n';
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: a piece of a text is nothing but its place
      <span key={place}>
        {lineBreak}
        <span className={styles.blanks}>{t('agent.request.blanks', { total: piece.length })}</span>
        {lineBreak}
      </span>
    );
  });
}

export function hidesSomething(text: string): boolean {
  if (asItStands(text) !== text) return true;
  return text.split(BLANKS).some((piece, place) => place % 2 === 1 && isLongRun(piece));
}

function isLongRun(blanks: string): boolean {
  return blanks.length > MOST_BLANKS || blanks.split('\n').length - 1 > MOST_LINE_BREAKS;
}
