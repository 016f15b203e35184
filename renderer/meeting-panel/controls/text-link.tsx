import styles from './text-link.module.css';

/** A button that stands in a sentence, and wraps with it. */
export function TextLink({ text, onClick }: { text: string; onClick: () => void }) {
  return (
    <button type="button" className={styles.link} onClick={onClick}>
      {text}
    </button>
  );
}
