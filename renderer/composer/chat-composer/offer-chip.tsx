import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import styles from './offer-chip.module.css';

/** The item on screen beside the chat, one click from being part of the message. */
export function OfferChip({ title, onAdd }: { title: string; onAdd: () => void }) {
  return (
    <button
      type="button"
      className={styles.chip}
      aria-label={t('chat.add-offered', { title })}
      title={t('chat.plus-label')}
      onClick={onAdd}
    >
      <Icon name="plus" />
      <span className={styles.title}>{title}</span>
    </button>
  );
}
