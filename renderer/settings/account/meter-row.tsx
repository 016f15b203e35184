import type { Meter } from '../../../main/library/settings/plan-summary.ts';
import { UsageBar } from '../../kit/usage/usage-bar.tsx';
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
      {share !== undefined && <UsageBar percent={share} level={share >= WARN_AT ? 'warn' : 'ok'} />}
    </WideRow>
  );
}
