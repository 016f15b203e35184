/*
 * Offers the cleanup levels as a group of radio cards. Every card pairs the same spoken sample
 * with what its level would type, so that the levels can be compared. The chosen level comes in as
 * value and a pick goes out through onChoose; nothing is kept here.
 */
import { useId } from 'react';
import type { DictationPrefs } from '../../../main/dictation/dictation-prefs.ts';
import { ChoiceCard } from '../../kit/controls/choice-card.tsx';
import { t } from '../../kit/translator.ts';
import styles from './cleanup-cards.module.css';

type Level = DictationPrefs['cleanup'];

/**
 * The cards stand in this order, from no cleanup upwards.
 */
const LEVELS: readonly Level[] = ['none', 'light', 'medium'];

/**
 * Also serves as the typed text of "none", where both lines of the card read the same.
 */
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
  // Shared by the cards so that they form one radio group, and different for each mounted
  // instance.
  const name = useId();
  return (
    <div className={styles.cards} role="radiogroup" aria-label={t('dictation.settings.cleanup.title')}>
      {LEVELS.map((level) => (
        <ChoiceCard
          key={level}
          name={name}
          title={t(`dictation.settings.cleanup.${level}`)}
          checked={level === value}
          onChoose={() => onChoose(level)}
        >
          <p className={styles.detail}>{t(`dictation.settings.cleanup.${level}-detail`)}</p>
          <dl className={styles.sample}>
            <dt>{t('dictation.settings.cleanup.you-said')}</dt>
            <dd>{SAID}</dd>
            <dt>{t('dictation.settings.cleanup.noriva-types')}</dt>
            <dd>{TYPED[level]}</dd>
          </dl>
        </ChoiceCard>
      ))}
    </div>
  );
}
