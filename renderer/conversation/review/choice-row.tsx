/*
 * Draws one radio option with a title and a note. It keeps no state: the parent's `on` decides
 * what shows as chosen.
 */
import styles from './review.module.css';

interface ChoiceRowProps {
  /** The same for all choices of one group. */
  name: string;
  on: boolean;
  title: string;
  note: string;
  onSelect: () => void;
}

export function ChoiceRow({ name, on, title, note, onSelect }: ChoiceRowProps) {
  return (
    <label className={styles.choice}>
      <input type="radio" name={name} checked={on} onChange={onSelect} />
      <span>
        <b>{title}</b>
        <small>{note}</small>
      </span>
    </label>
  );
}
