/*
 * Draws a failed turn from a provider, a text and an optional time, with the head of a usual turn
 * and a work line in the danger style under it.
 */
import { Icon } from '../../kit/icons/icon.tsx';
import { AgentMark, type MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import { Author } from '../messages/author.tsx';
import { workName } from './rules/shown-turn.ts';
import { WorkHead } from './status/work-head.tsx';
import styles from './turn.module.css';

interface FailedTurnProps {
  provider: MarkedProvider;
  text: string;
  timestamp?: string;
  onRetry?: () => void;
}

/** A turn of which there is nothing to say but that it failed. */
export function FailedTurn({ provider, text, timestamp, onRetry }: FailedTurnProps) {
  // `onControl` stays undefined without `onRetry`. The wrapper calls `onRetry` with no arguments,
  // whatever the control passes.
  return (
    <div className={styles.turn} data-status="failed">
      <Author
        avatar={<AgentMark provider={provider} size="sm" />}
        name={workName(provider)}
        timestamp={timestamp}
      />
      <WorkHead
        indicator="danger"
        glyph={<Icon name="warning" />}
        text={text}
        control="retry"
        onControl={onRetry && (() => onRetry())}
      />
    </div>
  );
}
