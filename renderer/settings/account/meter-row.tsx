import type { Meter } from '../../../main/library/settings/plan-summary.ts';
import { WideRow } from '../rows/row.tsx';
import styles from './meter-row.module.css';
import { meterShare, meterText } from './plan-words.ts';

const WARN_AT = 90;

interface MeterRowProps {
  title: string;
  meter: Meter;
  unit: 'chats' | 'min';
}

/** How much of something is used. The bar only repeats the numbers. */
export function MeterRow({ title, meter, unit }: MeterRowProps) {
  const share = meterShare(meter);
  return (
    <WideRow>
      <div className={styles.head}>
        <b>{title}</b>
        <span>{meterText(meter, unit)}</span>
      </div>
      {share !== undefined && (
        <div className={styles.bar} data-warn={share >= WARN_AT || undefined} aria-hidden="true">
          <span style={{ width: `${share}%` }} />
        </div>
      )}
    </WideRow>
  );
}
