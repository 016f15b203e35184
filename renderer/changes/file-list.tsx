import { type KeyboardEvent, type MouseEvent, useId } from 'react';
import type { ChangedFile } from '../../main/conversation/steps/edited-files.ts';
import { useListSplit } from '../kit/columns/list-split.tsx';
import { t } from '../kit/translator.ts';
import styles from './changes.module.css';
import { FileRow } from './file-row.tsx';

interface FileListProps {
  files: readonly ChangedFile[];
  selected: number;
  onSelect: (place: number) => void;
  onMenu: (event: MouseEvent, path: string) => void;
}

export function FileList({ files, selected, onSelect, onMenu }: FileListProps) {
  const id = useId();
  const { listRef, listClass, style, handle } = useListSplit(files[selected]?.path);

  function press(event: KeyboardEvent) {
    const last = files.length - 1;
    const to = { ArrowUp: selected - 1, ArrowDown: selected + 1, Home: 0, End: last }[event.key];
    if (to === undefined) return;
    event.preventDefault();
    if (files[to]) onSelect(to);
  }

  return (
    <>
      <div
        ref={listRef}
        role="listbox"
        aria-label={t('agent.changes-pane.files')}
        aria-activedescendant={`${id}-${selected}`}
        tabIndex={0}
        className={`${listClass} ${styles.files}`}
        style={style}
        onKeyDown={press}
      >
        {files.map((file, place) => (
          // biome-ignore lint/a11y/useKeyWithClickEvents: the list takes the keys
          // biome-ignore lint/a11y/useFocusableInteractive: the list keeps the focus
          <div
            key={file.path}
            id={`${id}-${place}`}
            role="option"
            aria-selected={place === selected}
            data-row-id={file.path}
            onClick={() => onSelect(place)}
            onContextMenu={(event) => onMenu(event, file.path)}
          >
            <FileRow file={file} />
          </div>
        ))}
      </div>
      {handle}
    </>
  );
}
