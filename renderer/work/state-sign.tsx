import { WorkingDot } from '../kit/feedback/dot.tsx';
import { Spinner } from '../kit/feedback/spinner.tsx';
import { Icon } from '../kit/icons/icon.tsx';
import styles from './state-sign.module.css';

export type WorkSign = 'working' | 'spinner' | 'clock' | 'cloudOff' | 'check' | 'warning' | 'stopSolid';

/** How a piece of work stands, at a glance. Every sign takes the same room, and the words beside it say the same. */
export function StateSign({ sign }: { sign: WorkSign }) {
  return (
    <span className={styles.sign} data-sign={sign}>
      {sign === 'working' ? <WorkingDot /> : sign === 'spinner' ? <Spinner /> : <Icon name={sign} />}
    </span>
  );
}
