import { Button } from '../controls/button.tsx';
import { coachMark } from '../guide/coach-marks.ts';
import { Icon } from '../icons/icon.tsx';
import { isWindows } from '../platform.ts';
import { t } from '../translator.ts';
import styles from './ask-noriva-button.module.css';
import { type AskItem, COMPANION_PANE_ID, useAskPill } from './ask-pane.ts';

interface AskNorivaButtonProps {
  onAsk: () => void;
  /** What the screen shows. The button is linked while the pane beside the screen is about it. */
  item?: AskItem;
  /** Why asking isn't possible just now. */
  disabledReason?: string;
}

export function AskNorivaButton({ onAsk, item, disabledReason }: AskNorivaButtonProps) {
  const linked = useAskPill(item);
  const label = t('ask.label');
  return (
    // Windows draws its own buttons at the end of the toolbar, which leaves less room there.
    <span className={styles.place} data-gives-way={isWindows || undefined}>
      <Button
        {...coachMark('ask')}
        kind="primary"
        size="toolbar"
        aria-expanded={item && linked}
        aria-controls={linked ? COMPANION_PANE_ID : undefined}
        title={disabledReason ?? label}
        disabled={disabledReason !== undefined}
        onClick={onAsk}
      >
        <Icon name="noriva" />
        <span className={styles.words}>{label}</span>
      </Button>
    </span>
  );
}
