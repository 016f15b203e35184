/*
 * Draws the library's files as a list of rows, with only a window of them in the page at a time.
 * useDrawnFiles takes the ids in their order and gives back the range to draw, the heights of the
 * spacers before and after it, and a measure callback for each row. The column heads are drawn
 * apart from the rows and hold no state: the sort comes in as a prop, and a click hands the next
 * one to the caller.
 */
import { type KeyboardEvent, memo } from 'react';
import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import { kindLabel } from '../../kit/files/file-kind.ts';
import { type FileSort, toggleSort } from '../../kit/files/file-list.ts';
import { formatBytes, formatListTime } from '../../kit/formats/time.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import rowStyles from '../../kit/lists/rows.module.css';
import type { useListSelection } from '../../kit/lists/use-list-selection.ts';
import { useToday } from '../../kit/page/use-today.ts';
import { t } from '../../kit/translator.ts';
import styles from './file-list.module.css';
import { type FileHandlers, FileOption, type FileOptionProps } from './file-option.tsx';
import { FileThumb } from './file-thumb.tsx';
import { COLUMNS, DIRECTIONS } from './shown-files.ts';
import { type ListRefs, useDrawnFiles } from './use-drawn-files.ts';

export interface FileListProps {
  files: readonly LibraryFile[];
  /**
   * The ids of the files, in the same sequence as files: the range is reckoned from this and then
   * cut out of files, so the two must not drift apart.
   */
  order: readonly string[];
  refs: ListRefs;
  selection: ReturnType<typeof useListSelection>;
  handlers: FileHandlers;
  onKeyDown: (event: KeyboardEvent) => void;
}

/**
 * A row's place counts from one over the whole list, not over what is drawn: with start at 40, the
 * first drawn row is number 41.
 */
export function FileRows({ files, order, refs, selection, handlers, onKeyDown }: FileListProps) {
  const { selected, selecting, multi } = selection;
  const drawn = useDrawnFiles(order, 'list', refs);
  return (
    <div
      ref={drawn.attach}
      className={`${rowStyles.rows} ${styles.rows}`}
      role="listbox"
      aria-label={t('files.title')}
      aria-multiselectable
      tabIndex={0}
      data-several={multi || undefined}
      onKeyDown={onKeyDown}
    >
      <div style={{ height: drawn.before }} />
      {files.slice(drawn.start, drawn.end).map((file, place) => (
        <FileRow
          key={file.id}
          file={file}
          place={drawn.start + place + 1}
          of={files.length}
          selected={selected.has(file.id)}
          selecting={selecting}
          handlers={handlers}
          measure={drawn.measure(file.id)}
        />
      ))}
      <div style={{ height: drawn.after }} />
    </div>
  );
}

/**
 * Memoised, so scrolling or a new selection redraws only the rows whose props differ. That works
 * only while handlers and the measure callback keep their identity between drawings.
 */
const FileRow = memo(function FileRow(props: FileOptionProps) {
  const { file } = props;
  const today = useToday();
  return (
    <FileOption {...props}>
      <FileThumb file={file} size="row" />
      <span className={styles.words}>
        <strong title={file.name}>{file.name}</strong>
        {file.sessionTitle && <small>{file.sessionTitle}</small>}
      </span>
      <small className={styles.kind}>{kindLabel(file)}</small>
      <small className={styles.size}>{formatBytes(file.size)}</small>
      <small className={styles.modified}>{formatListTime(file.updatedAt, today)}</small>
    </FileOption>
  );
});

interface ColumnHeadsProps {
  sort: FileSort;
  onSort: (sort: FileSort) => void;
}

/** The columns' names, by each of which the list can be sorted, one way and the other. */
export function ColumnHeads({ sort, onSort }: ColumnHeadsProps) {
  const keys = ['name', 'kind', 'size', 'modified'] as const;
  // Only the head of the sorted column has a direction, a description and the chevron. With size
  // descending, the other three leave those out and say that they aren't pressed.
  return (
    <div className={styles.heads}>
      {keys.map((key) => (
        <button
          key={key}
          type="button"
          className={key === 'name' ? undefined : styles[key]}
          aria-label={t('files.sort-by-column', { column: COLUMNS[key] })}
          aria-pressed={sort.key === key}
          aria-description={sort.key === key ? DIRECTIONS[sort.direction] : undefined}
          data-direction={sort.key === key ? sort.direction : undefined}
          onClick={() => onSort(toggleSort(sort, key))}
        >
          {COLUMNS[key]}
          {sort.key === key && <Icon name="chevronDown" />}
        </button>
      ))}
    </div>
  );
}
