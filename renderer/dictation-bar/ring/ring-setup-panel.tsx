import { useState } from 'react';
import type { BarConfig } from '../../../main/dictation/bar/bar-bridge.ts';
import type { DictationPermissions } from '../../../main/dictation/dictation-permissions.ts';
import type { RingSettings } from '../../../main/dictation/ring-settings.ts';
import { Button } from '../../kit/controls/button.tsx';
import { Toggle } from '../../kit/controls/toggle.tsx';
import { useStore } from '../../kit/data/store.ts';
import { useBar, useSetup } from '../bar.ts';
import panel from '../setup/panel.module.css';
import { Alert, Panel, PracticeField, Step } from '../setup/panel.tsx';
import { PermissionStep } from '../setup/setup-panel.tsx';
import { stepStatus } from '../setup/setup-steps.ts';
import { t } from '../translator.ts';
import styles from './ring.module.css';
import { RingConnectionCard } from './ring-connection-card.tsx';

interface RingSetupPanelProps {
  ring: RingSettings;
  config: BarConfig;
  permissions: DictationPermissions;
}

export function RingSetupPanel({ ring, config, permissions }: RingSetupPanelProps) {
  const { bridge, ringOffer } = useBar();
  const { dismissing, dismissFailed } = useStore(ringOffer.state);
  const { practice } = useSetup();
  const [permissionFailed, setPermissionFailed] = useState(false);
  const [showAccess, setShowAccess] = useState(false);

  const ready = ring.status === 'ready';
  const access = permissions.accessibility === 'granted';
  if (ready && !access && !showAccess) setShowAccess(true);
  const words = ready ? practice : undefined;
  const offersSend = config.ringAutoSendSupported;
  const current = currentStep(ready, access, offersSend && words !== undefined);

  function allow(): void {
    setPermissionFailed(false);
    bridge.allow('accessibility').catch(() => setPermissionFailed(true));
  }

  return (
    <Panel
      title={t('dictation.ring.ui.setup-title')}
      alert={permissionFailed || dismissFailed ? t('dictation.ring.reminder-failed') : undefined}
      isClosing={dismissing}
      onClose={ringOffer.dismissRing}
    >
      <ConnectStep ring={ring} />
      {showAccess && (
        <PermissionStep
          name="accessibility"
          status={stepStatus(access, current === 'accessibility')}
          onAllow={allow}
        />
      )}
      <Step
        status={stepStatus(current === 'send', current === 'try')}
        title={t('dictation-bar.setup.try.title')}
      >
        {current === 'send' ? (
          <p className={styles.oneLine}>{words}</p>
        ) : (
          <>
            <p>{t(current === 'try' ? 'dictation.ring.ui.try-detail' : 'dictation.ring.ui.try-later')}</p>
            <PracticeField text={words} />
            {words && !offersSend && <DoneButton />}
          </>
        )}
      </Step>
      {offersSend && <SendStep isCurrent={current === 'send'} isStoredOn={config.ringAutoSend} />}
    </Panel>
  );
}

function currentStep(ready: boolean, access: boolean, canChooseSend: boolean) {
  if (!ready) return 'connect';
  if (!access) return 'accessibility';
  return canChooseSend ? 'send' : 'try';
}

function ConnectStep({ ring }: { ring: RingSettings }) {
  const ready = ring.status === 'ready';
  const mac = [...ring.devices, ring.previousDevice].find(
    (each) => each?.id === ring.deviceId && each.mac,
  )?.mac;
  return (
    <Step status={stepStatus(ready, true)} title={t('dictation.ring.ui.name')}>
      {ready ? (
        <p>
          {t('dictation.ring.ui.connected')}
          {mac && ' · '}
          <span className={styles.mac}>{mac}</span>
        </p>
      ) : (
        <>
          <p>{t('dictation.ring.ui.connect-detail')}</p>
          <RingConnectionCard ring={ring} />
        </>
      )}
    </Step>
  );
}

function SendStep({ isCurrent, isStoredOn }: { isCurrent: boolean; isStoredOn: boolean }) {
  const { bridge } = useBar();
  const [pending, setPending] = useState<boolean>();
  const [sendFailed, setSendFailed] = useState(false);
  const label = t('dictation.auto-send.label');

  async function choose(isOn: boolean): Promise<void> {
    setPending(isOn);
    setSendFailed(false);
    const isStored = await bridge.ringAutoSend(isOn).catch(() => false);
    setPending(undefined);
    setSendFailed(!isStored);
  }

  return (
    <Step
      status={stepStatus(false, isCurrent)}
      title={label}
      control={isCurrent && <Toggle label={label} checked={pending ?? isStoredOn} onChange={choose} />}
    >
      {sendFailed ? <Alert>{t('dictation.auto-send.failed')}</Alert> : <p>{t('dictation.auto-send.hint')}</p>}
      {isCurrent && <DoneButton />}
    </Step>
  );
}

function DoneButton() {
  const { state, dismissRing } = useBar().ringOffer;
  const { dismissing } = useStore(state);
  return (
    <div className={panel.buttons}>
      <Button kind="primary" size="small" disabled={dismissing} onClick={dismissRing}>
        {t('dictation.auto-send.done')}
      </Button>
    </div>
  );
}
