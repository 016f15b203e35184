import { useState } from 'react';
import type { SpeakerSuggestion } from '../../../main/library/people/speakers.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { t } from '../../kit/translator.ts';
import styles from './saved-guesses.module.css';
import type { Attempts } from './use-attempts.ts';

interface SavedGuessesProps {
  sessionId: string;
  guesses: readonly SpeakerSuggestion[];
  attempt: Attempts['attempt'];
}

/** Guesses outlast the feature that made them: they can be cleared away when it is off. */
export function SavedGuesses({ sessionId, guesses, attempt }: SavedGuessesProps) {
  const { people } = useApi();
  const [removed, setRemoved] = useState<readonly string[]>([]);
  const left = guesses.filter(({ id }) => !removed.includes(id));
  if (left.length === 0) return null;

  async function remove() {
    const ids = left.map(({ id }) => id);
    const answers = await attempt(() =>
      Promise.all(ids.map((id) => people.resolveSuggestion(sessionId, id, 'reject'))),
    );
    if (answers) setRemoved((earlier) => [...earlier, ...ids]);
  }

  return (
    <fieldset className={styles.saved} aria-label={t('speakers.saved-guess-label')}>
      <p>{t('speakers.saved-guess')}</p>
      <Button size="small" onClick={remove}>
        {t('common.remove')}
      </Button>
    </fieldset>
  );
}
