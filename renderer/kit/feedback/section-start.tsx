import type { ReactNode } from 'react';
import { Icon } from '../icons/icon.tsx';
import type { PictureName } from '../icons/icons.ts';
import styles from './section-start.module.css';
import { SpeechLine } from './speech-line.tsx';

interface SectionStartProps {
  /** What speech becomes here. */
  icon?: PictureName;
  title?: string;
  /** What shows up here. */
  children: ReactNode;
  /** A control that leads on. */
  next?: ReactNode;
}

/** Fills a column that holds nothing yet. */
export function SectionStart({ icon, title, children, next }: SectionStartProps) {
  return (
    <div className={styles.start}>
      <div className={styles.line}>
        {icon && (
          <SpeechLine>
            <Icon name={icon} />
          </SpeechLine>
        )}
      </div>
      {title && <h3>{title}</h3>}
      <p>{children}</p>
      {next}
    </div>
  );
}
