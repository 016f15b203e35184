import type { ComponentProps } from 'react';
import styles from './checkbox.module.css';

/** A tick box with its words beside it. The words may hold links: those open without ticking the box. */
export function Checkbox({ children, ...rest }: Omit<ComponentProps<'input'>, 'type'>) {
  return (
    <label className={styles.checkbox}>
      <input {...rest} type="checkbox" />
      <span>{children}</span>
    </label>
  );
}
