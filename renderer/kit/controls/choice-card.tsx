import { type ReactNode, useId } from 'react';
import styles from './choice-card.module.css';

interface ChoiceCardProps {
  /** The same for all cards of one choice. */
  name: string;
  title: string;
  checked: boolean;
  onChoose: () => void;
  /** What the choice means. */
  children: ReactNode;
}

/** One value of a choice that needs to be explained: its radio group names the choice. */
export function ChoiceCard({ name, title, checked, onChoose, children }: ChoiceCardProps) {
  const id = useId();
  return (
    <label className={styles.card}>
      <input
        type="radio"
        name={name}
        aria-labelledby={`${id}-title`}
        aria-describedby={`${id}-about`}
        checked={checked}
        onChange={onChoose}
      />
      <b id={`${id}-title`}>{title}</b>
      <div id={`${id}-about`} className={styles.about}>
        {children}
      </div>
    </label>
  );
}
