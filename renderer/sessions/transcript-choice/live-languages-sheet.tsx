import { useId } from 'react';
import { LIVE_LANGUAGE_COUNT, liveLanguageNames } from '../../../main/live/live-language.ts';
import { Button } from '../../kit/controls/button.tsx';
import { Sheet, SheetButtons } from '../../kit/layers/sheet.tsx';
import { language, t } from '../../kit/translator.ts';
import styles from './transcript-choice.module.css';

export function LiveLanguagesSheet({ onClose }: { onClose: () => void }) {
  const heading = useId();
  return (
    <Sheet role="dialog" aria-labelledby={heading} className={styles.languages} close={onClose}>
      <h2 id={heading}>{t('settings.transcript-choice.languages-title', { number: LIVE_LANGUAGE_COUNT })}</h2>
      <ul>
        {liveLanguageNames(language).map((name) => (
          <li key={name}>{name}</li>
        ))}
      </ul>
      <p>{t('settings.transcript-choice.languages-note')}</p>
      <SheetButtons>
        <Button kind="primary" autoFocus onClick={onClose}>
          {t('settings.done')}
        </Button>
      </SheetButtons>
    </Sheet>
  );
}
