/*
 * Reads the location access when the card appears, and offers a button to turn it on until the
 * answer is "granted". The first reading and the button's result land in the same state, so either
 * can make the card go.
 */
import { useEffect, useState } from 'react';
import type { LocationAccess } from '../../../../main/chat/places.ts';
import { useApi } from '../../../kit/api.tsx';
import { Card } from '../../../kit/cards/card.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { Spinner } from '../../../kit/feedback/spinner.tsx';
import { Icon } from '../../../kit/icons/icon.tsx';
import { t } from '../../../kit/translator.ts';
import styles from './places.module.css';

/** Stands for a search that needed to know where the user is, until that is allowed. */
export function LocationOff() {
  const { places } = useApi();
  const [access, setAccess] = useState<LocationAccess>();
  const [busy, setBusy] = useState(false);
  useEffect(() => {
    // A failed reading leaves the access undefined, which still shows the card and its button.
    places.locationAccess().then(setAccess, () => {});
  }, [places]);

  async function turnOn() {
    setBusy(true);
    // The rejection is swallowed here, so the next line runs either way and the button comes free
    // for another try.
    await places.turnOnLocation().then(setAccess, () => {});
    setBusy(false);
  }

  if (access === 'granted') return null;
  return (
    <Card>
      <div className={styles.off}>
        <Icon name="mapPin" />
        <p>{t('noriva-ai.places.location-off')}</p>
        <Button size="small" disabled={busy} aria-busy={busy} onClick={turnOn}>
          {busy && <Spinner />}
          {t('noriva-ai.places.turn-on-location')}
        </Button>
      </div>
    </Card>
  );
}
