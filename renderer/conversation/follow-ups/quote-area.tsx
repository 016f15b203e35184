import { Button } from '../../kit/controls/button.tsx';
import { t } from '../../kit/translator.ts';
import { ReplyBar } from '../replies/reply-bar.tsx';
import type { Replying } from '../replies/reply-context.ts';
import styles from './follow-ups.module.css';

interface QuoteAreaProps {
  note?: string;
  /** The words of an answer that the service didn't take. */
  refused?: string;
  onPutBack: (words: string) => void;
  replying?: Replying;
}

/** Above a composer's words: what became of the last answer, and what the draft replies to. */
export function QuoteArea({ note, refused, onPutBack, replying }: QuoteAreaProps) {
  return (
    <>
      {note && (
        <p className={styles.note} role="alert">
          {note}
        </p>
      )}
      {refused !== undefined && (
        <p className={styles.note} role="alert">
          <span title={refused}>{t('proposals.ask.refused-words', { words: refused })}</span>
          <Button kind="link" onClick={() => onPutBack(refused)}>
            {t('proposals.ask.put-back')}
          </Button>
        </p>
      )}
      {replying && <ReplyBar reply={replying} />}
    </>
  );
}
