import type { MouseEvent } from 'react';
import { Spinner } from '../feedback/spinner.tsx';
import { Icon } from '../icons/icon.tsx';
import type { PictureName } from '../icons/icons.ts';
import styles from './icon-button.module.css';

interface IconButtonProps {
  icon: PictureName;
  /** The button's name, and its tooltip unless a hint says more. */
  label: string;
  hint?: string;
  opens?: 'dialog' | 'menu';
  /** Whether what the button opens is open. */
  expanded?: boolean;
  /** For a button that is on or off. */
  pressed?: boolean;
  /** What it began is taking a while. */
  busy?: boolean;
  disabled?: boolean;
  small?: boolean;
  onClick: (event: MouseEvent<HTMLElement>) => void;
}

/** A round button that is only a picture. */
export function IconButton(props: IconButtonProps) {
  const { icon, label, hint = label, opens, expanded, busy, pressed, disabled, small, onClick } = props;
  return (
    <button
      type="button"
      className={styles.button}
      data-small={small || undefined}
      aria-label={label}
      aria-haspopup={opens}
      aria-expanded={expanded}
      aria-pressed={pressed}
      aria-busy={busy || undefined}
      title={hint}
      disabled={disabled}
      onClick={onClick}
    >
      {busy ? <Spinner /> : <Icon name={icon} />}
    </button>
  );
}
