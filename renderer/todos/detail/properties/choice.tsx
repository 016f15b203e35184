import { Icon } from '../../../kit/icons/icon.tsx';
import styles from './choice.module.css';

interface ChoiceProps {
  label: string;
  hint?: string;
  /** It holds. */
  on?: boolean;
  onPick: () => void;
}

/** One of the choices in a property's popover. */
export function Choice({ label, hint, on = false, onPick }: ChoiceProps) {
  return (
    <button type="button" className={styles.choice} aria-pressed={on} onClick={onPick}>
      <strong title={label}>{label}</strong>
      {hint && <small>{hint}</small>}
      {on && <Icon name="check" />}
    </button>
  );
}

/** Over the choices that belong together. */
export function ChoiceCaption({ children }: { children: string }) {
  return <h3 className={styles.caption}>{children}</h3>;
}
