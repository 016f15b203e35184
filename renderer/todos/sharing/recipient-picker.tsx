import { t } from '../../kit/translator.ts';
import type { ContactConnection, Recipient } from './connection.ts';
import { PersonButton } from './person-button.tsx';
import styles from './sheet-fields.module.css';

interface RecipientPickerProps {
  /** Absent while they are being read. */
  recipients: readonly Recipient[] | undefined;
  /** Those who turned out not to get tasks. */
  refused: ReadonlySet<string>;
  chosenId?: string;
  disabled: boolean;
  onPick: (personId: string) => void;
}

const STANDING: Record<ContactConnection, string> = {
  connected: t('share.on-noriva'),
  requested: t('share.request-sent'),
  none: t('share.not-on-noriva'),
};

export function RecipientPicker(props: RecipientPickerProps) {
  const { recipients, refused, chosenId, disabled, onPick } = props;
  const isNobodyConnected = recipients?.every(({ connection }) => connection !== 'connected');
  const hint =
    recipients?.length === 0 ? t('share.no-contacts') : isNobodyConnected && t('share.none-connected');
  return (
    <>
      <div className={styles.people}>
        {recipients?.map(({ person: { id, displayName: name }, connection }) => (
          <PersonButton
            key={id}
            name={name}
            said={t('share.share-with', { name })}
            line={refused.has(id) ? t('share.cannot-receive') : STANDING[connection]}
            pressed={id === chosenId}
            disabled={disabled || connection !== 'connected' || refused.has(id)}
            onClick={() => onPick(id)}
          />
        ))}
      </div>
      {hint && <p className={styles.note}>{hint}</p>}
    </>
  );
}
