import { type ReactNode, useId, useState } from 'react';
import { LIVE_LANGUAGE_COUNT } from '../../../main/live/live-language.ts';
import type { MeetingTranscribe } from '../../../main/meetings/meeting-notes-state.ts';
import { Button } from '../../kit/controls/button.tsx';
import { ChoiceCard } from '../../kit/controls/choice-card.tsx';
import { t } from '../../kit/translator.ts';
import { LiveLanguagesSheet } from './live-languages-sheet.tsx';
import styles from './transcript-choice.module.css';

interface TranscriptChoiceProps {
  value: MeetingTranscribe;
  onChoose: (value: MeetingTranscribe) => void;
  /** The account's language, where live text doesn't follow it. */
  unavailable?: string;
  foot?: string;
}

const number = LIVE_LANGUAGE_COUNT;

/** Whether a meeting's words come while people talk, or after it. */
export function TranscriptChoice(props: TranscriptChoiceProps) {
  const { value, onChoose, unavailable } = props;
  const { foot = t('settings.transcript-choice.explainer-foot', { number }) } = props;
  const group = useId();
  const [listing, setListing] = useState(false);

  const card = (own: MeetingTranscribe, detail: ReactNode) => (
    <ChoiceCard
      name={group}
      title={t(`settings.transcript-choice.${own}`)}
      checked={value === own}
      onChoose={() => onChoose(own)}
    >
      {detail}
    </ChoiceCard>
  );

  return (
    <section className={styles.choice} aria-label={t('settings.transcript-choice.label')}>
      <h3 id={group}>{t('settings.transcript-choice.title')}</h3>
      <div role="radiogroup" aria-labelledby={group}>
        {card(
          'live',
          <>
            {t('settings.transcript-choice.live-detail', { number })}{' '}
            <Button kind="link" onClick={() => setListing(true)}>
              {t('settings.transcript-choice.see-which')}
            </Button>
            {unavailable && (
              <small>{t('settings.transcript-choice.unavailable', { language: unavailable, number })}</small>
            )}
          </>,
        )}
        {card('after', t('settings.transcript-choice.after-detail'))}
      </div>
      <p>{foot}</p>
      {listing && <LiveLanguagesSheet onClose={() => setListing(false)} />}
    </section>
  );
}
