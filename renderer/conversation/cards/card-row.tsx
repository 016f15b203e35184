import { Dot } from '../../kit/feedback/dot.tsx';
import { AgentMark, type MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import { providerNameOf } from '../../kit/threads/agent-names.ts';
import styles from './card-row.module.css';
import { RowFrame, type RowLook, type Tick, TickBox } from './row-frame.tsx';

export interface RowStatus {
  mode?: string;
  text: string;
}

interface CardRowProps extends RowLook {
  title: string;
  by: MarkedProvider;
  status?: RowStatus;
  needsYou?: boolean;
  progress?: boolean;
  faded?: boolean;
  withWho?: boolean;
  tick?: Tick;
}

/** A piece of work, who does it and how it stands. It stands in `CardRows` or a `FoldLine`. */
export function CardRow(props: CardRowProps) {
  const { title, by, status, needsYou, progress, faded, withWho = true, tick, ...look } = props;
  const mark = <AgentMark provider={by} size="xs" />;
  const lead = (
    <span
      className={styles.lead}
      data-faded={faded || undefined}
      data-badge={(by === 'noriva' && !tick) || undefined}
    >
      {tick ? <TickBox {...tick} /> : mark}
    </span>
  );
  const who = withWho && (
    <>
      {mark}
      {providerNameOf(by)}
    </>
  );
  return (
    <RowFrame {...look} openLabel={title} title={title} lead={lead} aside={who}>
      {status && (
        <span className={styles.status} data-needs-you={needsYou || undefined}>
          {(needsYou || progress) && <Dot tone={needsYou ? 'need' : 'idle'} />}
          <span>
            {status.mode && <b>{status.mode}</b>}
            {status.mode && ' · '}
            {status.text}
          </span>
        </span>
      )}
    </RowFrame>
  );
}
