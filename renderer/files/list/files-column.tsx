/*
 * Lays out the column that lists the files: a toolbar with its menus, the filter and the tags, the
 * rows or tiles, and a bar for several selected files. What it shows comes from the files object,
 * and what is chosen in its menus goes back there through the setters, so the column holds no list
 * state of its own. The status of the read decides between skeleton, error and list. While files
 * are being selected, the view menu and the filter are disabled, so the list isn't rearranged from
 * here in the middle of it.
 */
import { type KeyboardEvent, useRef } from 'react';
import { useApi } from '../../kit/api.tsx';
import { DropOverlay } from '../../kit/attachments/drop-overlay.tsx';
import { useFileDrop } from '../../kit/attachments/use-file-drop.ts';
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { Empty } from '../../kit/feedback/empty.tsx';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { Skeleton } from '../../kit/feedback/skeleton.tsx';
import { formatBytes } from '../../kit/formats/time.ts';
import { ListOptions, SortDisc } from '../../kit/lists/list-options.tsx';
import { ListTitle } from '../../kit/lists/list-title.tsx';
import { BarButton, SelectionBar, TagsButton } from '../../kit/lists/selection-bar.tsx';
import { SendToMenuButton } from '../../kit/lists/send-to-menu-button.tsx';
import type { useListSelection } from '../../kit/lists/use-list-selection.ts';
import { TagBar } from '../../kit/tags/tag-bar.tsx';
import { hasTag } from '../../kit/tags/tags.ts';
import { t } from '../../kit/translator.ts';
import { FilesStorageRow } from '../../settings/storage/files-storage-row.tsx';
import type { FileActions } from '../actions/use-file-actions.tsx';
import { type FileOpeners, fileTarget } from '../file-openers.ts';
import { ColumnHeads, FileRows } from './file-list.tsx';
import type { FileHandlers } from './file-option.tsx';
import { FileTiles } from './file-tiles.tsx';
import styles from './files-column.module.css';
import { FILTERS, scopeMenu, viewChoice, viewMenu } from './shown-files.ts';
import type { ListRefs } from './use-drawn-files.ts';
import type { Files } from './use-files.ts';

interface FilesColumnProps extends Pick<FileOpeners, 'onSendTo'> {
  files: Files;
  refs: ListRefs;
  selection: ReturnType<typeof useListSelection>;
  actions: FileActions;
  handlers: FileHandlers;
  onKeyDown: (event: KeyboardEvent) => void;
  onOpenStorage: () => void;
  /**
   * Gets the browser's File objects, not records of the library.
   */
  onDrop: (dropped: File[]) => void;
}

/** The list of files with all that narrows it, and what can be done with the selected ones. */
export function FilesColumn(props: FilesColumnProps) {
  const { files, selection, actions, onOpenStorage, onSendTo, onDrop } = props;
  const { read, all, shown } = files;
  const column = useRef<HTMLElement>(null);
  const drop = useFileDrop(onDrop);
  const { notice } = actions;

  // Moves the focus to the list box, which is where the keys are handled. It is looked up by its
  // role because either rows or tiles may be drawn; with neither, the focus stays where it is.
  function startSelecting() {
    selection.startSelecting();
    column.current?.querySelector<HTMLElement>('[role="listbox"]')?.focus();
  }

  // The selection bar and the footer take turns: the footer goes once several files are selected.
  // Its total is of all files, not only those shown, and a file without a size counts as 0, so
  // 100, none and 50 make 150.
  return (
    <section ref={column} className={styles.column} aria-label={t('files.title')} {...drop.handlers}>
      <Toolbar
        actions={
          <>
            <ViewMenu files={files} disabled={selection.selecting} />
            {/* Whoever picks files can stop, also when the last one in sight was deleted. */}
            {(shown.length > 0 || selection.selecting) && (
              <ListOptions
                selecting={selection.selecting}
                onStart={startSelecting}
                onDone={selection.clear}
              />
            )}
          </>
        }
      >
        <ListTitle title={t('files.title')} count={all.length} />
      </Toolbar>
      <div className={styles.head}>
        <FilesStorageRow onOpen={onOpenStorage} />
        <Narrowing files={files} disabled={selection.selecting} />
        {notice && (
          <p role="status" className={styles.notice} data-failed={notice.failed}>
            {notice.text}
          </p>
        )}
      </div>
      {read.status === 'loading' && <Skeleton kind="list" label={t('files.loading')} />}
      {read.status === 'error' && <ErrorNotice message={read.message} onRetry={read.reload} />}
      {read.status === 'ready' && <ShownFiles {...props} />}
      {selection.multi && <Selected {...{ files, selection, actions, onSendTo }} />}
      {all.length > 0 && !selection.multi && (
        <footer className={styles.used}>
          {t('files.used', { size: formatBytes(all.reduce((sum, { size = 0 }) => sum + size, 0)) })}
        </footer>
      )}
      {drop.isOver && <DropOverlay title={t('files.drop')} />}
    </section>
  );
}

/**
 * Drawn only when the read is ready, so an empty all means a library without files and not one
 * that is still loading.
 */
function ShownFiles({ files, refs, selection, handlers, onKeyDown }: FilesColumnProps) {
  const { all, shown, order, layout, sort, setSort } = files;
  // Beside the list stands what comes here.
  if (all.length === 0) return null;
  // There are files, but the filter or the tag lets none of them through.
  if (shown.length === 0)
    return (
      <div className={styles.none}>
        <Empty title={t('files.empty-title')}>{t('files.empty-body')}</Empty>
      </div>
    );
  // Both layouts take the same props. They get shown and not all, so a file's place and the number
  // of files count only what passed the narrowing.
  const list = { files: shown, order, refs, selection, handlers, onKeyDown };
  if (layout === 'grid') return <FileTiles {...list} />;
  return (
    <>
      <ColumnHeads sort={sort} onSort={setSort} />
      <FileRows {...list} />
    </>
  );
}

function ViewMenu({ files, disabled }: { files: Files; disabled: boolean }) {
  const { layout, setLayout, sort, setSort } = files;
  return (
    <SortDisc
      label={t('files.view-and-sort')}
      items={viewMenu(layout, sort)}
      disabled={disabled}
      onChoose={(id) => {
        // The menu answers with a single id, such as 'layout:grid' or 'sort:size', so at most one
        // of the two settings changes.
        const chosen = viewChoice(id);
        if (chosen.layout) setLayout(chosen.layout);
        // A choice holds either a column or a direction, and merging keeps the other: name
        // ascending with 'sort:size' becomes size ascending.
        if (chosen.sort) setSort({ ...sort, ...chosen.sort });
      }}
    />
  );
}

function Narrowing({ files, disabled }: { files: Files; disabled: boolean }) {
  const { library } = useApi();
  const { all, filter, setFilter, tags, tag, setTag } = files;
  return (
    <TagBar
      label={t('files.filter-label')}
      scope={{
        label: FILTERS[filter],
        menu: {
          // A function, so the files are counted for each filter when the menu asks and not at
          // every drawing.
          items: () => scopeMenu(all, filter),
          // An id that names no filter, such as that of the heading, leaves the filter as it is.
          onChoose: (id) => setFilter(viewChoice(id).filter ?? filter),
        },
      }}
      tags={tags}
      tag={tag}
      onTag={setTag}
      deleteTag={{
        // The deletion gets only the kind and the tag's name, not the files in sight. The question
        // therefore counts among all files, also those that the filter hides.
        message: (name) =>
          t('list.delete-tag-files', { count: all.filter((file) => hasTag(file, name)).length }),
        onDelete: (name) => library.deleteTag('file', name),
      }}
      disabled={disabled}
    />
  );
}

/**
 * What can be done with several selected files. Downloading, tagging and deleting go by ids, while
 * sending needs the records. Of these, only sending clears the selection from here.
 */
function Selected({
  files: { all, shown },
  selection,
  actions,
  onSendTo,
}: Pick<FilesColumnProps, 'files' | 'selection' | 'actions' | 'onSendTo'>) {
  const { ids, selected, clear } = selection;
  // Filtering shown, instead of walking through the ids, puts the chosen files in the list's
  // order, whatever the order in which they were picked.
  const chosen = shown.filter(({ id }) => selected.has(id));
  return (
    <SelectionBar count={ids.length} onClear={clear}>
      <SendToMenuButton
        items={() => chosen.map((file) => ({ ...fileTarget(file), kind: 'file' }))}
        targets={onSendTo}
        onSent={clear}
      />
      <BarButton label={t('files.download')} onClick={() => actions.download(ids)} />
      <TagsButton among={all} selected={chosen} onTag={(choice) => actions.tag(ids, choice)} />
      <BarButton danger label={t('common.delete')} onClick={() => actions.askToDelete(ids)} />
    </SelectionBar>
  );
}
