import type { ReactNode } from 'react';
import { Icon } from '../../kit/icons/icon.tsx';
import type { PictureName } from '../../kit/icons/icons.ts';
import styles from './section-start.module.css';

interface SectionStartProps {
  icon?: PictureName;
  /** What shows up here, or what to do. */
  children?: ReactNode;
}

/** Fills a column that holds nothing yet. */
export function SectionStart({ icon, children }: SectionStartProps) {
  return (
    <div className={styles.start}>
      {icon && <Icon name={icon} />}
      {children && <p>{children}</p>}
    </div>
  );
}
