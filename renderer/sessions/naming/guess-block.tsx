import { Button } from '../../kit/controls/button.tsx';
import type { SpeakerGuess } from '../../kit/sessions/session-names.ts';
import { t } from '../../kit/translator.ts';
import styles from './who-sheet.module.css';

interface GuessBlockProps {
  guess: SpeakerGuess;
  /** Guesses of its kind are switched on. One that was kept before can still be removed. */
  isShown: boolean;
  onAnswer: (answer: 'confirm' | 'reject') => void;
}

/** Who the speaker may be, as it was heard or said. */
export function GuessBlock({ guess: { name, reason }, isShown, onAnswer }: GuessBlockProps) {
  if (!isShown)
    return (
      <div className={styles.saved}>
        <p>{t('speakers.saved-guess-speaker')}</p>
        <Button size="small" onClick={() => onAnswer('reject')}>
          {t('common.remove')}
        </Button>
      </div>
    );
  return (
    <div className={styles.guess}>
      <span className={styles.caption}>{t('speakers.suggested')}</span>
      <strong>{name}</strong>
      {reason && <p>{reason}</p>}
      <div className={styles.answers}>
        <Button size="small" onClick={() => onAnswer('reject')}>
          {t('speakers.not-name', { name })}
        </Button>
        <Button kind="primary" size="small" onClick={() => onAnswer('confirm')}>
          {t('speakers.yes')}
        </Button>
      </div>
    </div>
  );
}
