import type { ComponentProps, ReactNode } from 'react';
import styles from './foot-button.module.css';

interface FootButtonProps extends Omit<ComponentProps<'button'>, 'className' | 'name'> {
  picture: ReactNode;
  name: string;
  /** On the line of the name. */
  beside?: ReactNode;
  detail?: ReactNode;
  /** At its end. */
  children?: ReactNode;
}

/** The rows of the sidebar's foot: a picture, a name, and a quieter line under it. */
export function FootButton({ picture, name, beside, detail, children, ...rest }: FootButtonProps) {
  return (
    <button {...rest} type="button" className={styles.button}>
      <span className={styles.picture}>{picture}</span>
      <span className={styles.words}>
        <span className={styles.first}>
          <strong>{name}</strong>
          {beside}
        </span>
        {detail && <small>{detail}</small>}
      </span>
      {children && <span className={styles.end}>{children}</span>}
    </button>
  );
}
