/*
 * Draws one mark per day around a circle and puts the children in the middle. `dayArcs` says where
 * each mark goes and `dayMarks` what it looks like; both keep the order of `days`, so a day, its
 * mark and its arc share one index.
 */
import type { ReactNode } from 'react';
import { type Arc, arcMidpoint, arcPath, type DayMark, dayArcs, dayMarks } from '../statistics/ring.ts';
import type { RecentDay } from '../statistics/summary.ts';
import styles from './hero.module.css';

const RING_SIZE = 208;
const UNIT = RING_SIZE * 0.05;
const CENTER = { x: RING_SIZE / 2, y: RING_SIZE / 2 };
/**
 * One unit in from the edge: 104 − 10.4 = 93.6. The thickest stroke is 1.8 units, so it reaches
 * 102.96 and is not cut off at 104.
 */
const RADIUS = RING_SIZE / 2 - UNIT;

interface DaysRingProps {
  days: readonly RecentDay[];
  /** Stands in its middle. */
  children: ReactNode;
}

/** The days as a ring: each is an arc, the wider the more was recorded. */
export function DaysRing({ days, children }: DaysRingProps) {
  const arcs = dayArcs(days.length);
  const marks = dayMarks(days);
  return (
    <div className={styles.ring}>
      <svg viewBox={`0 0 ${RING_SIZE} ${RING_SIZE}`} width={RING_SIZE} height={RING_SIZE} aria-hidden="true">
        {days.map(({ date }, place) => {
          const [mark, arc] = [marks[place], arcs[place]];
          return mark && arc && <Day key={date.getTime()} mark={mark} arc={arc} />;
        })}
      </svg>
      <div className={styles.center}>{children}</div>
    </div>
  );
}

function Day({ mark, arc }: { mark: DayMark; arc: Arc }) {
  if (mark.kind === 'rest') {
    const { x, y } = arcMidpoint(CENTER, RADIUS, arc);
    return <circle className={styles.rest} cx={x} cy={y} r={0.2 * UNIT} />;
  }
  // In units: a used day goes from 0.7 with nothing recorded to 1.8 for the fullest, and an empty
  // day stays thinner than both.
  const width = mark.kind === 'used' ? 0.7 + 1.1 * mark.weight : 0.45;
  return <path className={styles[mark.kind]} d={arcPath(CENTER, RADIUS, arc)} strokeWidth={width * UNIT} />;
}
