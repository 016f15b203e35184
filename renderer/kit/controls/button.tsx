import type { ComponentProps } from 'react';
import styles from './button.module.css';

interface ButtonProps extends ComponentProps<'button'> {
  /**
   * `primary` for the one thing to do next, or `danger` where it can't be undone; `secondary` beside it, `quiet` at
   * the edges, `link` within text.
   */
  kind?: 'primary' | 'danger' | 'secondary' | 'quiet' | 'link';
  /** `large` fills the width of a form. The pills: `small` beside text, `toolbar` beside round buttons. */
  size?: 'small' | 'toolbar' | 'regular' | 'large';
}

export function Button({ kind = 'secondary', size = 'regular', type = 'button', ...rest }: ButtonProps) {
  return (
    <button
      {...rest}
      type={type}
      className={styles.button}
      data-kind={kind}
      data-size={size}
      data-raised={kind === 'secondary' || undefined}
    />
  );
}
