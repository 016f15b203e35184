/** What the two setups are built of: a card that points at the bar, and its steps. */
import type { ReactNode } from 'react';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../translator.ts';
import styles from './panel.module.css';
import type { StepStatus } from './setup-steps.ts';

export function Card({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className={styles.card} role="dialog" aria-label={label} data-raised data-hit>
      {children}
    </div>
  );
}

interface CloseProps {
  isClosing?: boolean;
  onClose: () => void;
}

export function CloseButton({ isClosing, onClose }: CloseProps) {
  return (
    <IconButton small icon="close" label={t('dictation-bar.close')} disabled={isClosing} onClick={onClose} />
  );
}

interface PanelProps extends CloseProps {
  title: string;
  /** What went wrong, under the steps. */
  alert?: string;
  children: ReactNode;
}

export function Panel({ title, alert, children, ...close }: PanelProps) {
  return (
    <Card label={title}>
      <header className={styles.head}>
        <h1>{title}</h1>
        <CloseButton {...close} />
      </header>
      <ol className={styles.steps}>{children}</ol>
      {alert && <Alert>{alert}</Alert>}
    </Card>
  );
}

export function Alert({ children }: { children: string }) {
  return (
    <p className={styles.alert} role="alert">
      {children}
    </p>
  );
}

interface StepProps {
  status: StepStatus;
  title: string;
  /** Beside the title. */
  control?: ReactNode;
  children: ReactNode;
}

export function Step({ status, title, control, children }: StepProps) {
  return (
    <li className={styles.step} data-status={status} aria-current={status === 'now' ? 'step' : undefined}>
      <StepMark status={status} />
      <div className={styles.body}>
        <div className={styles.title}>
          <h2>{title}</h2>
          {control}
        </div>
        {children}
      </div>
    </li>
  );
}

export function StepMark({ status }: { status: StepStatus }) {
  return (
    <span className={styles.mark} data-status={status}>
      {status === 'done' && <Icon name="check" />}
    </span>
  );
}

/** Looks like a field, to say where the words would go. */
export function PracticeField({ text }: { text: string | undefined }) {
  return (
    <div className={styles.practice} aria-live="polite" data-empty={!text || undefined}>
      <p>{text ?? t('dictation-bar.setup.try.placeholder')}</p>
    </div>
  );
}
