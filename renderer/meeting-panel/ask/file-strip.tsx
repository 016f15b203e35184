/*
 * Shows the files that wait for the next question, and the notes about them, straight from their
 * store, so that a paste, a removal or a sent question redraws it.
 */
import { useStore } from '../../kit/data/store.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../bridge.ts';
import type { AskFiles } from './ask-files.ts';
import styles from './file-strip.module.css';

export function FileStrip({ files }: { files: AskFiles }) {
  const { items, notes } = useStore(files.strip);
  // Notes can stand without files, as when the one pasted file was refused, so both must be empty
  // before the strip goes.
  if (items.length === 0 && notes.length === 0) return null;
  return (
    <div className={styles.strip} data-no-drag>
      <div className={styles.tiles}>
        {items.map(({ id, name, thumb }) => (
          <span key={id} className={styles.tile} title={name}>
            {thumb ? (
              <img src={thumb} alt={name} draggable={false} />
            ) : (
              <span className={styles.chip}>
                <Icon name="document" />
                <span>{name}</span>
              </span>
            )}
            <button
              type="button"
              aria-label={t('meeting-helper.ask-remove-file', { name })}
              onClick={() => files.remove(id)}
            >
              <Icon name="close" />
            </button>
          </span>
        ))}
      </div>
      {notes.length > 0 && <p role="alert">{notes.join('\n')}</p>}
    </div>
  );
}
