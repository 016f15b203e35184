/** The lines of a turn that follow the clock. Each has its own, so that a tick draws one line and nothing else. */
import { WorkingDot } from '../../../kit/feedback/dot.tsx';
import { formatTime } from '../../../kit/formats/time.ts';
import { useNow } from '../../../kit/page/use-now.ts';
import { t } from '../../../kit/translator.ts';
import type { TurnInputs } from '../turn-inputs.ts';
import { elapsedOf, presentTurn } from './turn-presentation.ts';
import styles from './work-head.module.css';
import { StatusGlyph, WorkHead } from './work-head.tsx';

type TurnStatusProps = Pick<TurnInputs, 'turn' | 'elsewhere' | 'device' | 'guest' | 'onControl'>;

export function TurnStatus({ turn, elsewhere, device, guest, onControl }: TurnStatusProps) {
  const awaitsReset = turn.status === 'failed' && (device?.limit?.resetsAt ?? 0) > Date.now();
  // The tick only asks for a drawing: the time that decides whether to go on ticking is the time that is shown.
  useNow(turn.status === 'running' || awaitsReset);
  const { status, ...controls } = presentTurn(turn, Date.now(), elsewhere, device, guest);
  if (!status) return null;
  return (
    <WorkHead
      {...status}
      {...controls}
      glyph={<StatusGlyph turn={turn} {...status} />}
      onControl={onControl}
    />
  );
}

export function LiveLine({
  turn,
  name,
  backgroundLine,
}: Pick<TurnInputs, 'turn' | 'backgroundLine'> & { name: string }) {
  const now = useNow(true);
  return (
    <div className={styles.head}>
      <span className={styles.glyph}>
        <WorkingDot />
      </span>
      <div className={styles.rest}>
        <span className={styles.text}>
          <span className={styles.working} data-live>
            {turn.inOwnApp ? t('agent.turn.working-in-app', { agent: name }) : t('chat.mention-working')}
          </span>{' '}
          <span className={styles.detail}>
            {elapsedOf(turn, now)}
            {turn.saidAt && ` · ${formatTime(turn.saidAt)}`}
          </span>
        </span>
        {backgroundLine}
      </div>
    </div>
  );
}
