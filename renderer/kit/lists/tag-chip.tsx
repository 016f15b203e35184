/*
 * Draws a tag as a button, with a chevron if it opens a menu.
 */
import type { ComponentProps } from 'react';
import { Icon } from '../icon.tsx';
import styles from './tag-chip.module.css';

interface TagChipProps extends ComponentProps<'button'> {
  name: string;
  /** The chip opens a menu. */
  opens?: boolean;
}

/**
 * Type and class come after the spread, so callers can't change them.
 */
export function TagChip({ name, opens = false, ...rest }: TagChipProps) {
  return (
    <button {...rest} type="button" className={styles.chip}>
      <span>{name}</span>
      {opens && <Icon name="chevronDown" />}
    </button>
  );
}
