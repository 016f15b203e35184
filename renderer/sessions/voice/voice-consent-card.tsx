import { useId, useState } from 'react';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { useContextLayer } from '../../kit/status/context-layer.ts';
import { t } from '../../kit/translator.ts';
import { useVoiceSettings } from './use-voice-settings.ts';
import styles from './voice-consent-card.module.css';

/** Asks whether voices may be remembered, until the user has answered. */
export function VoiceConsentCard() {
  const { voice } = useApi();
  const { phase3 } = useContextLayer();
  const settings = useVoiceSettings(phase3).data;
  const [later, setLater] = useState(false);
  const [failed, setFailed] = useState(false);
  const title = useId();
  if (!phase3 || !settings || later || settings.askedLater || settings.memoryEnabled !== undefined)
    return null;

  function putOff() {
    setLater(true);
    voice.askLater().catch(() => {});
  }

  function enable() {
    setFailed(false);
    voice.setMemoryEnabled(true).catch(() => setFailed(true));
  }

  return (
    <section className={styles.card} aria-labelledby={title}>
      <h4 id={title}>{t('voice.consent.title')}</h4>
      <p>{t('voice.disclosure')}</p>
      {failed && <InlineError>{t('voice.consent.enable-failed')}</InlineError>}
      <div className={styles.answers}>
        <Button size="small" onClick={putOff}>
          {t('voice.consent.not-now')}
        </Button>
        <Button kind="primary" size="small" onClick={enable}>
          {t('voice.consent.enable')}
        </Button>
      </div>
    </section>
  );
}
