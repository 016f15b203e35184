import styles from './suggestion-hint.module.css';

/** The key that takes a suggestion. */
export function SuggestionHint() {
  return (
    <span className={styles.cap} aria-hidden="true">
      Tab
    </span>
  );
}
