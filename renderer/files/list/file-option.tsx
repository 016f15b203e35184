import type { MouseEvent, ReactNode, RefCallback } from 'react';
import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import styles from './file-option.module.css';

/** What a file in the list does, as a row or as a tile. */
export interface FileHandlers {
  onClick: (event: MouseEvent, file: LibraryFile) => void;
  onDoubleClick: (file: LibraryFile) => void;
  onMenu: (file: LibraryFile) => void;
  /** The pointer went down: whatever comes next may need the file's copy. */
  onPress: (file: LibraryFile) => void;
  onDrag: (file: LibraryFile) => void;
}

export interface FileOptionProps {
  file: LibraryFile;
  /** Which of how many it is: not all are drawn. */
  place: number;
  of: number;
  selected: boolean;
  /** Files are being picked. */
  selecting: boolean;
  handlers: FileHandlers;
  measure?: RefCallback<HTMLElement>;
}

export function FileOption(props: FileOptionProps & { children: ReactNode }) {
  const { file, place, of, selected, selecting, handlers, measure, children } = props;
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the list takes the keys
    // biome-ignore lint/a11y/useFocusableInteractive: the focus stays on the list
    <div
      ref={measure}
      role="option"
      aria-selected={selected}
      aria-posinset={place}
      aria-setsize={of}
      data-row-id={file.id}
      draggable
      onPointerDown={() => handlers.onPress(file)}
      onClick={(event) => handlers.onClick(event, file)}
      onDoubleClick={() => handlers.onDoubleClick(file)}
      onContextMenu={(event) => {
        event.preventDefault();
        handlers.onMenu(file);
      }}
      onDragStart={(event) => {
        // The system drags the file itself, out of the window too.
        event.preventDefault();
        handlers.onDrag(file);
      }}
    >
      {selecting && (
        <span className={styles.tick} data-on={selected || undefined}>
          <Icon name={selected ? 'circleDone' : 'circle'} />
        </span>
      )}
      {children}
    </div>
  );
}
