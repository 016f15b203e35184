import { Button } from '../../kit/controls/button.tsx';
import { useStore } from '../../kit/data/store.ts';
import { RingThumb } from '../../kit/ring/ring-thumb.tsx';
import { useBar } from '../bar.ts';
import { Alert, Card, CloseButton } from '../setup/panel.tsx';
import { t } from '../translator.ts';
import styles from './ring.module.css';

export function RingInvitation() {
  const { state, accept, dismissRing } = useBar().ringOffer;
  const { discoveryFailed, dismissing, dismissFailed } = useStore(state);
  const title = t(discoveryFailed ? 'dictation.ring.ui.discovery-failed' : 'dictation.ring.ui.invitation');
  return (
    <Card label={title}>
      <div className={styles.invitation}>
        <RingThumb size={32} />
        <div className={styles.words}>
          <h1>{title}</h1>
          <p>{t('dictation.ring.ui.connect-detail')}</p>
        </div>
        <Button kind="primary" size="small" onClick={accept}>
          {t('dictation.ring.ui.set-up')}
        </Button>
        <CloseButton isClosing={dismissing} onClose={dismissRing} />
      </div>
      {dismissFailed && <Alert>{t('dictation.ring.reminder-failed')}</Alert>}
    </Card>
  );
}
