import { type ReactNode, useId } from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { type CoachTarget, coachMark } from '../../kit/guide/coach-marks.ts';
import { t } from '../../kit/translator.ts';
import styles from './section.module.css';

interface SectionProps {
  /** Stands above the rows, and names the section. */
  caption?: string;
  /** Names a section that has no caption, or one that says more than a name. */
  label?: string;
  /** A small button at the end of the caption's line. */
  action?: ReactNode;
  /** Rows, as a rule, with notes and alerts below them. */
  children: ReactNode;
}

/**
 * The part of a page that belongs together.
 *
 *   <Section caption={t('storage.audio')}>
 *     <Rows>
 *       <ChoiceRow … />
 *       <ToggleRow … />
 *     </Rows>
 *     <Note>{t('storage.notes-stay')}</Note>
 *   </Section>
 */
export function Section({ caption, label, action, children }: SectionProps) {
  const heading = useId();
  return (
    <section
      className={styles.section}
      aria-label={label}
      aria-labelledby={label === undefined && caption !== undefined ? heading : undefined}
    >
      {(caption !== undefined || action) && (
        <header>
          <h3 id={heading}>{caption}</h3>
          {action}
        </header>
      )}
      {children}
    </section>
  );
}

interface RowsProps {
  /** A step of the guide points at them. */
  coach?: CoachTarget;
  children: ReactNode;
}

/** Rows of one piece. */
export function Rows({ coach, children }: RowsProps) {
  return (
    <div {...(coach && coachMark(coach))} className={styles.rows}>
      {children}
    </div>
  );
}

/** The values of one choice, all in sight: each is a `RadioRow`. */
export function RadioRows({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className={styles.rows} role="radiogroup" aria-label={label}>
      {children}
    </div>
  );
}

/** What one should know about the rows above, or about what follows. */
export function Note({ children }: { children: ReactNode }) {
  return <p className={styles.note}>{children}</p>;
}

interface AlertProps {
  children: string;
  onRetry?: () => void;
}

/** What went wrong with the rows above. */
export function Alert({ children, onRetry }: AlertProps) {
  return (
    <p className={styles.alert} role="alert">
      {children}
      {onRetry && (
        <Button kind="link" onClick={onRetry}>
          {t('common.try-again')}
        </Button>
      )}
    </p>
  );
}
