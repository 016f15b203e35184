import type { ComponentProps } from 'react';
import { Icon } from '../../kit/icons/icon.tsx';
import type { PictureName } from '../../kit/icons/icons.ts';
import styles from './disc.module.css';

interface DiscProps extends Omit<ComponentProps<'button'>, 'className'> {
  icon: PictureName;
  label: string;
  size?: 22 | 24 | 26;
  primary?: boolean;
}

/** The kit's round button, in the sizes that a panel of this width has room for. */
export function Disc({ icon, label, size = 24, primary, ...rest }: DiscProps) {
  return (
    <button
      type="button"
      className={styles.disc}
      data-size={size}
      data-primary={primary}
      aria-label={label}
      title={label}
      {...rest}
    >
      <Icon name={icon} />
    </button>
  );
}
