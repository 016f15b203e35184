import { Avatar } from '../../kit/marks/avatar.tsx';
import styles from './person-button.module.css';

interface PersonButtonProps {
  name: string;
  /** What assistive technology says in place of the name. */
  said?: string;
  line?: string;
  pressed?: boolean;
  disabled: boolean;
  onClick: () => void;
}

/** Somebody who can be picked. */
export function PersonButton({ name, said, line, pressed, disabled, onClick }: PersonButtonProps) {
  return (
    <button
      type="button"
      className={styles.person}
      aria-pressed={pressed}
      title={name}
      disabled={disabled}
      onClick={onClick}
    >
      <Avatar name={name} />
      <span>
        {said && <span className={styles.said}>{said}</span>}
        <strong aria-hidden={said !== undefined}>{name}</strong> {line && <small>{line}</small>}
      </span>
    </button>
  );
}
