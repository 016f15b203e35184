/*
 * Puts the files page together, with the column of files on one side and the detail of the chosen
 * one on the other. useFiles supplies the files, useListSelection keeps track of what is chosen,
 * and useFileActions and useFileMenu act on it; this component hands the results of each to the
 * others. The refs list and controls go down to the list, and the selection reaches through them
 * for the number of columns and for scrolling to a file. The detail follows the focused file, and
 * gives way to a placeholder when many are chosen.
 */
import { type KeyboardEvent, type ReactNode, use, useEffect, useEffectEvent, useRef } from 'react';
import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import { useApi } from '../../kit/api.tsx';
import { DropOverlay } from '../../kit/attachments/drop-overlay.tsx';
import { useFileDrop } from '../../kit/attachments/use-file-drop.ts';
import { ListPage } from '../../kit/columns/list-page.tsx';
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { SectionStart } from '../../kit/feedback/section-start.tsx';
import { useQuickLook } from '../../kit/files/file-commands.ts';
import { ListTitle } from '../../kit/lists/list-title.tsx';
import { MultiPlaceholder } from '../../kit/lists/multi-placeholder.tsx';
import { ListHiddenContext, useListSelection } from '../../kit/lists/use-list-selection.ts';
import { usePageTitle } from '../../kit/page/page-title.tsx';
import { useStableActions } from '../../kit/page/use-stable-actions.ts';
import type { Elsewhere } from '../../kit/platform.ts';
import { useGone } from '../../kit/references/use-gone.ts';
import { t } from '../../kit/translator.ts';
import { withoutOwnCopies } from '../actions/file-writes.ts';
import { useFileActions } from '../actions/use-file-actions.tsx';
import { FileDetail } from '../detail/file-detail.tsx';
import { DeletedFile } from '../detail/pane-notice.tsx';
import type { FileOpeners } from '../file-openers.ts';
import { useFileMenu } from '../menu/use-file-menu.ts';
import type { FileHandlers } from './file-option.tsx';
import styles from './files-column.module.css';
import { FilesColumn } from './files-column.tsx';
import type { ListControls } from './use-drawn-files.ts';
import { useFiles } from './use-files.ts';

interface FilesViewProps extends FileOpeners {
  /** The file that the page is at. */
  selectedId?: string;
  onSelect: (id: string) => void;
  onOpenStorage: () => void;
  onOpenElsewhere: (fileId: string, how: Elsewhere) => void;
}

/** Larger files aren't fetched before somebody asks for them. */
const PREFETCH_BYTES = 10 * 1024 * 1024;

/**
 * Ends promises whose failure is passed over here. Without it, a file that can't be opened would
 * leave an unhandled rejection.
 */
const ignore = () => {};

export function FilesView(props: FilesViewProps) {
  const { selectedId, onSelect, onOpenStorage, onOpenElsewhere, ...openers } = props;
  const { files: system } = useApi();
  const files = useFiles();
  const { all, shown, order, layout, read } = files;
  const quickLook = useQuickLook();
  const actions = useFileActions(read.reload);
  const openMenu = useFileMenu({ ...openers, all, quickLook, actions, onOpenElsewhere });

  const list = useRef<HTMLDivElement>(null);
  // Null while no list has set it: then revealing does nothing, and the columns count as 1.
  const controls = useRef<ListControls>(null);
  const reveal = (id: string) => controls.current?.reveal(id);
  const selection = useListSelection({
    order,
    selectedId,
    onSelect,
    onDelete: actions.askToDelete,
    columns: () => controls.current?.columns ?? 1,
    reveal,
    listRef: list,
  });
  const { focusId, selecting, many } = selection;
  // Looked up in all files and not in the shown ones, so one that the filter hides is still found.
  // It is undefined when nothing is focused, or when the file isn't among those read.
  const shownFile = all.find(({ id }) => id === focusId);
  // The section's title stands in when the page is at no file, or when the file isn't found.
  usePageTitle((selectedId !== undefined && shownFile?.name) || t('files.title'));

  // Rows that are chosen together are in sight already.
  const revealAlone = useEffectEvent((id: string) => many || reveal(id));
  // Rows are drawn only once the read is ready, so a file that the page opens at is revealed when
  // this turns true. Being an effect event, revealAlone reads the current many without setting off
  // the effect when that changes.
  const isReady = read.status === 'ready';
  useEffect(() => {
    if (isReady && selectedId !== undefined) revealAlone(selectedId);
  }, [isReady, selectedId]);

  // Rows and tiles are memoised and take this object as a prop. A new object at every drawing
  // would redraw them all.
  const handlers = useStableActions<FileHandlers>({
    onClick: (event, { id }) => selection.click(event, id),
    onDoubleClick({ id }) {
      // Only tiles open at a double click, and not while files are being picked, when two quick
      // clicks are two choices.
      if (layout === 'grid' && !selecting) system.open(id).catch(ignore);
    },
    onMenu({ id }) {
      // The menu wants records and not ids, so they are looked up in all, and come in the order of
      // all.
      const ids = new Set(selection.contextOf(id));
      openMenu(all.filter((file) => ids.has(file.id)));
    },
    onPress({ id, size = 0 }) {
      // The limit itself is included: a file of exactly 10 MiB is still prepared. So is one whose
      // size isn't known, as it counts as 0.
      if (size <= PREFETCH_BYTES) system.prepare(id).catch(ignore);
    },
    onDrag: ({ id }) => actions.drag(id),
  });

  // The selection sees each key first, and one whose default it has prevented goes no further. Of
  // the rest, space previews the focused file and Enter opens it.
  function onKeyDown(event: KeyboardEvent) {
    selection.onKeyDown(event);
    if (event.defaultPrevented || focusId === undefined) return;
    if (event.key !== ' ' && event.key !== 'Enter') return;
    // Comes before the check for repeats, so that a space bar held down doesn't scroll the list.
    event.preventDefault();
    // A key that is held down opens the file once.
    if (event.repeat) return;
    const command = event.key === ' ' ? system.preview : system.open;
    command(focusId).catch(ignore);
  }

  function addDropped(dropped: File[]) {
    // Whatever has no path is left out. If nothing remains after withoutOwnCopies either, no
    // adding is started.
    const given = dropped.map((file) => system.pathFor(file)).filter(Boolean);
    const paths = withoutOwnCopies(given, all);
    if (paths.length > 0) actions.add(paths);
  }

  // The detail is keyed by the file's id, so no state carries over from one file to the next.
  // MissingFile gets an id, and FirstFiles appears, only once the read is ready: otherwise loading
  // would pass for a missing file or an empty library.
  return (
    <ListPage
      resizeLabel={t('todos.resize-list')}
      list={
        <FilesColumn
          files={files}
          refs={{ list, controls }}
          selection={selection}
          actions={actions}
          handlers={handlers}
          onKeyDown={onKeyDown}
          onSendTo={openers.onSendTo}
          onOpenStorage={onOpenStorage}
          onDrop={addDropped}
        />
      }
    >
      {many ? (
        <section aria-label={t('files.selected-files')}>
          <Toolbar>{null}</Toolbar>
          <MultiPlaceholder>{t('files.selected', { count: selection.ids.length })}</MultiPlaceholder>
        </section>
      ) : shownFile ? (
        <FileDetail
          key={shownFile.id}
          {...openers}
          file={shownFile}
          list={shown}
          quickLook={quickLook}
          onSelect={(id) => selection.pick([id])}
          onMore={(...button) => openMenu([shownFile], ...button)}
        />
      ) : (
        <MissingFile fileId={isReady ? focusId : undefined}>
          {isReady && all.length === 0 && <FirstFiles onDrop={addDropped} />}
        </MissingFile>
      )}
      {actions.sheet}
    </ListPage>
  );
}

interface MissingFileProps {
  fileId: LibraryFile['id'] | undefined;
  children: ReactNode;
}

/** The detail when nothing is chosen, or what was chosen isn't there any more. */
function MissingFile({ fileId, children }: MissingFileProps) {
  // With the list hidden its title is out of sight, so the toolbar here shows it.
  const listHidden = use(ListHiddenContext);
  const reference = fileId === undefined ? undefined : { kind: 'file' as const, id: fileId };
  // A hook can't be skipped, so without a file it gets an empty list. Until it reports the file as
  // gone, the pane stays bare and doesn't speak of a deletion.
  const isGone = useGone(reference ? [reference] : []);
  if (reference && isGone(reference)) return <DeletedFile />;
  return (
    <>
      <Toolbar>{listHidden && <ListTitle title={t('files.title')} />}</Toolbar>
      {children}
    </>
  );
}

/** Says where files come from. It stands beside the empty list, and takes what is dropped as that does. */
function FirstFiles({ onDrop }: { onDrop: (dropped: File[]) => void }) {
  const drop = useFileDrop(onDrop);
  return (
    <div className={styles.column} {...drop.handlers}>
      <SectionStart icon="files" title={t('files.empty-title')}>
        {t('files.empty-body')}
      </SectionStart>
      {drop.isOver && <DropOverlay title={t('files.drop')} />}
    </div>
  );
}
