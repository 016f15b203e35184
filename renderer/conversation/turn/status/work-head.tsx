/** A turn's status in one line: its glyph, its words, and what can be done about it. */
import type { ReactNode } from 'react';
import { Button } from '../../../kit/controls/button.tsx';
import { atFirstPress } from '../../../kit/controls/first-press.ts';
import { keepCaret } from '../../../kit/controls/keep-caret.ts';
import { WorkingDot } from '../../../kit/feedback/dot.tsx';
import { Spinner } from '../../../kit/feedback/spinner.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import { neverBegan, type ShownTurn } from '../rules/shown-turn.ts';
import { InlineCode } from './inline-code.tsx';
import { CONTROL_CLASS, CONTROL_LABEL, type TurnControl } from './turn-controls.ts';
import type { StatusLine, TurnPresentation } from './turn-presentation.ts';
import styles from './work-head.module.css';

/**
 * Takes the fields of the status line and of the presentation side by side, so that a caller can
 * spread both. The icon is left out because the caller passes a finished `glyph`.
 */
interface WorkHeadProps extends Omit<StatusLine, 'icon'>, Omit<TurnPresentation, 'status'> {
  glyph: ReactNode;
  /** Without it no control is drawn. */
  onControl?: (control: TurnControl) => void;
}

export function WorkHead({
  indicator,
  glyph,
  text,
  detail,
  control,
  also,
  confirmed,
  onControl,
}: WorkHeadProps) {
  // The confirmation is drawn even without `onControl`; the buttons aren't. Each button is keyed
  // by its control, so `control` and `also` must differ.
  return (
    <div className={styles.head} data-indicator={indicator}>
      <span className={styles.glyph}>{glyph}</span>
      <div className={styles.rest}>
        <span className={styles.text}>
          <InlineCode text={text} />
          {detail && <span className={styles.detail}> · {detail}</span>}
        </span>
        {confirmed && (
          <span className={styles.confirmed} role="status">
            <Icon name="check" />
            {confirmed}
          </span>
        )}
        {onControl &&
          [control, also].map(
            (each) => each && <ControlButton key={each} control={each} onControl={onControl} />,
          )}
      </div>
    </div>
  );
}

/**
 * Wording and button kind both come from the tables by the control's name, so a new control needs
 * an entry in each.
 */
export function ControlButton({
  control,
  onControl,
}: {
  control: TurnControl;
  onControl: (control: TurnControl) => void;
}) {
  return (
    <Button
      size="small"
      kind={CONTROL_CLASS[control]}
      onMouseDown={keepCaret}
      onClick={atFirstPress(() => onControl(control))}
    >
      {CONTROL_LABEL[control]}
    </Button>
  );
}

export function StatusGlyph({
  turn,
  indicator,
  icon,
}: { turn: ShownTurn } & Pick<StatusLine, 'indicator' | 'icon'>) {
  // An icon named by the status line wins over the indicator, so the order of these checks
  // matters.
  if (icon) return <Icon name={icon} />;
  if (indicator === 'pulse') return <WorkingDot />;
  if (indicator === 'spinner') return <Spinner />;
  // Only `warning` and `danger` get this far without being idle, so a stop that wasn't confirmed
  // shows the warning and not the stop sign.
  if (indicator !== 'idle') return <Icon name="warning" />;
  // A message queued without a usage limit names no icon and ends here.
  if (turn.status !== 'stopped') return <Icon name="clock" />;
  // A stopped turn that never began gets the cross, in step with its wording as cancelled.
  return <Icon name={neverBegan(turn) ? 'close' : 'stopSolid'} className={styles.small} />;
}
