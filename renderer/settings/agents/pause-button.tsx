/*
 * Draws a button that says what a press will do, not how things stand: a paused agent gets the
 * word for resuming, and the label for screen readers adds the agent's name to tell equal buttons
 * apart.
 */
import { t } from '../../kit/translator.ts';
import { RowButton } from '../rows/row.tsx';

interface PauseButtonProps {
  /** The agent's. */
  name: string;
  paused: boolean;
  busy: boolean;
  onPress: () => void;
}

export function PauseButton({ name, paused, busy, onPress }: PauseButtonProps) {
  return (
    <RowButton
      aria-label={t(paused ? 'agents.resume-name' : 'agents.pause-name', { name })}
      disabled={busy}
      onClick={onPress}
    >
      {t(paused ? 'agents.resume' : 'agents.pause')}
    </RowButton>
  );
}
