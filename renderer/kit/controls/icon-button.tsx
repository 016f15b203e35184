import { Icon } from '../icons/icon.tsx';
import type { PictureName } from '../icons/icons.ts';
import styles from './icon-button.module.css';

interface IconButtonProps {
  icon: PictureName;
  /** The button's name, and its tooltip unless a hint says more. */
  label: string;
  hint?: string;
  /** Whether what the button opens is open. */
  expanded?: boolean;
  disabled?: boolean;
  small?: boolean;
  onClick: () => void;
}

/** A round button that is only a picture. */
export function IconButton(props: IconButtonProps) {
  const { icon, label, hint = label, expanded, disabled, small, onClick } = props;
  return (
    <button
      type="button"
      className={styles.button}
      data-small={small || undefined}
      aria-label={label}
      aria-expanded={expanded}
      title={hint}
      disabled={disabled}
      onClick={onClick}
    >
      <Icon name={icon} />
    </button>
  );
}
