import { useEffect, useState } from 'react';
import type { RingSettings } from '../../../main/dictation/ring-settings.ts';
import { Button } from '../../kit/controls/button.tsx';
import { useStore } from '../../kit/data/store.ts';
import { Spinner } from '../../kit/feedback/spinner.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { ringReasonKey } from '../../kit/ring/ring-state.ts';
import { useBar } from '../bar.ts';
import { Alert } from '../setup/panel.tsx';
import { t } from '../translator.ts';
import { secondsUntil, useClockReading } from '../waiting.ts';
import styles from './ring.module.css';
import { cardButtons, createRingCard, listedRings, type RingCard } from './ring-card.ts';

/** What Bluetooth reports where it has no reading. */
const UNKNOWN_RSSI = 127;

export function RingConnectionCard({ ring }: { ring: RingSettings }) {
  const { bridge } = useBar();
  const [card] = useState(() => createRingCard(bridge, ring));
  const state = useStore(card.state);
  useEffect(() => card.follow(ring), [card, ring]);
  useEffect(() => card.leave, [card]);

  return (
    <div className={styles.card}>
      <div className={styles.status} role="status">
        {ring.nextRetryAt !== undefined && <RetryIn at={ring.nextRetryAt} />}
        {ring.reason && <p>{t(`dictation.settings.ring.reason.${ringReasonKey(ring)}`)}</p>}
      </div>
      {state.picker && <Picker ring={ring} card={card} />}
      {state.notFound && (
        <p className={styles.status}>
          {t(ring.boundDevices?.length ? 'dictation.ring.bound-not-found' : 'dictation.ring.empty')}
        </p>
      )}
      <div className={styles.buttons}>
        {cardButtons(ring, state).map(({ label, does, disabled, spins }, place) => (
          <Button
            key={place === 0 ? 'primary' : does}
            kind={place === 0 ? 'primary' : 'quiet'}
            size="small"
            disabled={disabled}
            onClick={does && card[does]}
          >
            {spins && <Spinner />}
            {t(label)}
          </Button>
        ))}
      </div>
      {state.failed && <Alert>{t('dictation.ring.command-failed')}</Alert>}
    </div>
  );
}

function RetryIn({ at }: { at: number }) {
  const seconds = useClockReading((now) => secondsUntil(at, now), 1_000);
  return <p className={styles.retryIn}>{t('dictation.settings.ring.retry-in', { seconds })}</p>;
}

function Picker({ ring, card }: { ring: RingSettings; card: RingCard }) {
  const { selected, pending } = useStore(card.state);
  const isBusy = pending !== undefined;
  return (
    <div>
      <div className={styles.pickerHead}>
        <h3>{t('dictation.ring.nearby-rings')}</h3>
        <Button kind="quiet" size="small" disabled={isBusy} onClick={card.discover}>
          {t('dictation.settings.ring.scan')}
        </Button>
      </div>
      <p>{t('dictation.ring.search-detail')}</p>
      <div className={styles.rings} role="radiogroup" aria-label={t('dictation.settings.ring.choose')}>
        {ring.devices.length === 0 && <p className={styles.status}>{t('dictation.ring.empty')}</p>}
        {listedRings(ring).map(({ id, name, mac, rssi }) => (
          <label key={id} className={styles.found}>
            <input
              type="radio"
              name="ring"
              checked={id === selected}
              disabled={isBusy}
              onChange={() => card.select(id)}
            />
            <span className={styles.identity}>
              <b>{name || t('tabs.ring')}</b>
              <span>
                {rssi === UNKNOWN_RSSI ? t('dictation.settings.ring.signal-unknown') : `${rssi} dBm`}
              </span>
              <span className={styles.address}>{mac ?? t('dictation.ring.mac-unavailable')}</span>
            </span>
            <Icon name="check" className={styles.chosen} />
          </label>
        ))}
      </div>
    </div>
  );
}
