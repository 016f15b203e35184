import { useId } from 'react';
import type { DictationPrefs } from '../../../main/dictation/dictation-prefs.ts';
import { t } from '../../kit/translator.ts';
import styles from './cleanup-cards.module.css';

type Level = DictationPrefs['cleanup'];

const LEVELS: readonly Level[] = ['none', 'light', 'medium'];

const SAID = t('dictation.settings.cleanup.sample-said');
const TYPED: Readonly<Record<Level, string>> = {
  none: SAID,
  light: t('dictation.settings.cleanup.sample-light'),
  medium: t('dictation.settings.cleanup.sample-medium'),
};

interface CleanupCardsProps {
  value: Level;
  onChoose: (level: Level) => void;
}

/** How much of what is said is typed as it was said, each shown with the same sentence. */
export function CleanupCards({ value, onChoose }: CleanupCardsProps) {
  const name = useId();
  return (
    <div className={styles.cards} role="radiogroup" aria-label={t('dictation.settings.cleanup.title')}>
      {LEVELS.map((level) => (
        <label key={level} className={styles.card}>
          <input
            type="radio"
            name={name}
            aria-labelledby={`${name}-${level}`}
            checked={level === value}
            onChange={() => onChoose(level)}
          />
          <b id={`${name}-${level}`}>{t(`dictation.settings.cleanup.${level}`)}</b>
          <small>{t(`dictation.settings.cleanup.${level}-detail`)}</small>
          <dl>
            <dt>{t('dictation.settings.cleanup.you-said')}</dt>
            <dd>{SAID}</dd>
            <dt>{t('dictation.settings.cleanup.noriva-types')}</dt>
            <dd>{TYPED[level]}</dd>
          </dl>
        </label>
      ))}
    </div>
  );
}
