import { Icon } from '../icons/icon.tsx';
import { t } from '../translator.ts';
import styles from './right-column.module.css';

/** Shows and hides the right column, from the header of the chat. */
export function ColumnToggle({ open, onToggle }: { open: boolean; onToggle: () => void }) {
  const label = open ? t('agent.column-hide') : t('agent.column-show');
  return (
    <button
      type="button"
      className={styles.toggle}
      aria-label={label}
      aria-expanded={open}
      title={label}
      onClick={onToggle}
    >
      <Icon name="sidebarRight" />
      <span>{t('agent.column')}</span>
    </button>
  );
}
