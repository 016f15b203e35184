/*
 * Draws the panel that walks a person through the permissions and a first try, and the card that
 * closes it. The order and status of the steps come from setupSteps, which takes the try as done
 * once practice words exist. Nothing here keeps state of its own: a button sends a request over
 * the bridge, and a step moves on when new permissions or new practice words are drawn.
 * PermissionStep draws one permission, and KeyHint names the key for both the try and the closing
 * card.
 */
import type { BarConfig } from '../../../main/dictation/bar/bar-bridge.ts';
import type { DictationPermissions } from '../../../main/dictation/dictation-permissions.ts';
import { Button } from '../../kit/controls/button.tsx';
import { useBar, useSetup } from '../bar.ts';
import { KeyText } from '../key-text.tsx';
import { t } from '../translator.ts';
import { unanswered } from '../waiting.ts';
import styles from './panel.module.css';
import { Card, Panel, PracticeField, Step, StepMark } from './panel.tsx';
import { type SetupPermission, type StepStatus, setupSteps } from './setup-steps.ts';

export function SetupPanel({
  config,
  permissions,
}: {
  config: BarConfig;
  permissions: DictationPermissions;
}) {
  const { bridge, setup } = useBar();
  // Undefined until the try has brought words; that alone tells setupSteps whether the last step
  // is done.
  const { practice } = useSetup();
  return (
    <Panel title={t('dictation-bar.setup.title')} onClose={setup.hide}>
      {setupSteps(permissions, practice !== undefined).map(({ name, status, denied }) =>
        name === 'try' ? (
          <Step key={name} status={status} title={t('dictation-bar.setup.try.title')}>
            <KeyHint sentence="try" config={config} />
            <PracticeField text={practice} />
          </Step>
        ) : (
          <PermissionStep
            key={name}
            name={name}
            status={status}
            systemAsks={name === 'microphone' && !denied}
            onAllow={() => unanswered(bridge.allow(name))}
          />
        ),
      )}
    </Panel>
  );
}

interface PermissionStepProps {
  /**
   * Also forms the translation keys, so another permission needs a title and a body text under its
   * name.
   */
  name: SetupPermission;
  status: StepStatus;
  /** The system will ask by itself; otherwise its settings have to be opened. */
  systemAsks?: boolean;
  onAllow: () => void;
}

/**
 * A granted step swaps its explanation for the allowed text, and a waiting one keeps the
 * explanation without a button, so the current step alone can be acted on. What systemAsks changes
 * is the button's label; onAllow is the same call either way.
 */
export function PermissionStep({ name, status, systemAsks, onAllow }: PermissionStepProps) {
  return (
    <Step status={status} title={t(`dictation-bar.setup.${name}.title`)}>
      <p>{t(status === 'done' ? 'dictation-bar.setup.allowed' : `dictation-bar.setup.${name}.body`)}</p>
      {status === 'now' && (
        <div className={styles.buttons}>
          <Button kind="primary" size="small" onClick={onAllow}>
            {t(systemAsks ? 'dictation-bar.action.allow' : 'dictation-bar.action.open-settings')}
          </Button>
        </div>
      )}
    </Step>
  );
}

export function SetupDone({ config }: { config: BarConfig }) {
  const title = t('dictation-bar.setup.done.title');
  return (
    <Card label={title}>
      <div className={styles.row} role="status">
        <StepMark status="done" />
        <div className={styles.body}>
          <h1>{title}</h1>
          <KeyHint sentence="done" config={config} />
        </div>
      </div>
    </Card>
  );
}

/**
 * The hold key goes before the toggle key, as in KeyHint's choice of sentence: with both set, the
 * wording is about holding and the label is the hold key.
 */
const keyOf = ({ holdKey, toggleKey }: BarConfig) => holdKey ?? toggleKey ?? '';

function KeyHint({ sentence, config }: { sentence: 'try' | 'done'; config: BarConfig }) {
  const how = config.holdKey ? 'hold' : 'press';
  return (
    <p>
      <KeyText text={`dictation-bar.setup.${sentence}.${how}`} keyLabel={keyOf(config)} />
    </p>
  );
}
