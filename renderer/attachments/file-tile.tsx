import type { ReactNode } from 'react';
import type { FileReference } from '../../main/conversation/message/handed-context.ts';
import { outputIcon, outputMeta } from '../conversation/outputs/output-words.ts';
import { Icon } from '../kit/icons/icon.tsx';
import { t } from '../kit/translator.ts';
import styles from './file-tile.module.css';

interface FileTileProps {
  file: Omit<FileReference, 'id'>;
  /** Of an image: the tile is then the picture. */
  picture?: string;
  /** How its upload stands. */
  mark?: ReactNode;
  /** In place of its type and size. */
  meta?: string;
  label: string;
  onPress?: () => void;
  onRemove?: () => void;
  onMenu?: () => void;
}

export function FileTile(props: FileTileProps) {
  const { file, picture, mark, meta = outputMeta(file), label, onPress, onRemove, onMenu } = props;
  return (
    <li className={styles.tile}>
      <button
        type="button"
        className={styles.face}
        data-picture={picture !== undefined || undefined}
        aria-label={label}
        title={file.name}
        disabled={!onPress}
        onClick={onPress}
        onContextMenu={(event) => {
          event.preventDefault();
          onMenu?.();
        }}
      >
        {picture ? (
          <span className={styles.picture}>
            <img src={picture} alt="" draggable={false} />
            {mark && <span className={styles.mark}>{mark}</span>}
          </span>
        ) : (
          <Icon name={outputIcon(file)} />
        )}
        <span className={styles.words}>
          <strong>{file.name}</strong>
          {!picture && (
            <span>
              {mark}
              {meta}
            </span>
          )}
        </span>
      </button>
      {onRemove && (
        <button
          type="button"
          className={styles.remove}
          aria-label={t('files.attach.remove', { name: file.name })}
          onClick={onRemove}
        >
          <Icon name="close" />
        </button>
      )}
    </li>
  );
}
