import { InlineError } from '../../kit/feedback/inline-error.tsx';
import styles from './error-line.module.css';

/** Says what failed. Under a long list it would go unseen, so it comes into sight. */
export function ErrorLine({ text }: { text: string | undefined }) {
  if (!text) return null;
  return (
    <div key={text} ref={reveal} className={styles.line}>
      <InlineError>{text}</InlineError>
    </div>
  );
}

function reveal(line: HTMLElement | null) {
  line?.scrollIntoView({ block: 'nearest' });
}
