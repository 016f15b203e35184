import type { ReactNode } from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { SpeechLine } from '../../kit/feedback/speech-line.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { NorivaMark } from '../../kit/marks/noriva-mark.tsx';
import { t } from '../../kit/translator.ts';
import styles from './stage.module.css';

interface StageProps {
  /** For steps that hold rows instead of a form. */
  wide?: boolean;
  onBack?: () => void;
  children: ReactNode;
}

/** The quiet page of a window that has nothing else to show yet: one column under the line of speech. */
export function Stage({ wide, onBack, children }: StageProps) {
  return (
    <main className={styles.stage} data-stage data-wide={wide || undefined}>
      <SpeechLine>
        <NorivaMark />
      </SpeechLine>
      <div className={styles.column}>{children}</div>
      {onBack && (
        <div className={styles.back}>
          <Button kind="quiet" onClick={onBack}>
            <Icon name="chevronLeft" />
            {t('sign-in.back')}
          </Button>
        </div>
      )}
    </main>
  );
}
