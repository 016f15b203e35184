import type { ComponentProps } from 'react';
import { Icon } from '../icons/icon.tsx';
import styles from './chip.module.css';

interface ChipProps extends ComponentProps<'button'> {
  name: string;
  /** The chip opens a menu. */
  opens?: boolean;
  /** It leaves the list whole, which is nothing to point out. */
  all?: boolean;
}

/** Narrows a list. The one in force is pressed, or selected where it is one of a few. */
export function Chip({ name, opens = false, all = false, ...rest }: ChipProps) {
  return (
    <button
      {...rest}
      type="button"
      className={styles.chip}
      data-all={all || undefined}
      aria-haspopup={opens ? 'menu' : undefined}
    >
      <span>{name}</span>
      {opens && <Icon name="chevronDown" />}
    </button>
  );
}
