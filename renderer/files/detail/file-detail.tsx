import { typeName } from '../../../main/conversation/files/file-kinds.ts';
import { viewerFor } from '../../../main/conversation/files/viewers.ts';
import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import { useApi } from '../../kit/api.tsx';
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { ThreadBack } from '../../kit/detail-head/thread-back.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { type FileCommands, useFileCommands } from '../../kit/files/file-commands.ts';
import { kindLabel } from '../../kit/files/file-kind.ts';
import { FileKindIcon } from '../../kit/files/file-kind-icon.tsx';
import { imageNeighbours } from '../../kit/files/file-list.ts';
import { formatBytes, formatDate } from '../../kit/formats/time.ts';
import { t } from '../../kit/translator.ts';
import { FileText } from '../../notes/file-text.tsx';
import { FileViewerBody } from '../../viewers/file-viewer-body.tsx';
import type { FileOpeners } from '../file-openers.ts';
import { FileActions, type FileActionsProps } from './file-actions.tsx';
import styles from './file-detail.module.css';
import type { FileEdge } from './pane-notice.tsx';
import { stayBeforeFetch } from './passing.ts';

interface FileDetailProps extends FileOpeners {
  file: LibraryFile;
  /** The files among which one steps from picture to picture. */
  list: readonly LibraryFile[];
  quickLook: boolean | undefined;
  /** Shows another file. */
  onSelect?: (fileId: string) => void;
  onMore?: FileActionsProps['onMore'];
  edge?: FileEdge;
}

/** A file with what can be done with it, in the viewer that its kind calls for. A Markdown file reads as a note. */
export function FileDetail(props: FileDetailProps) {
  const { file, edge } = props;
  const commands = useFileCommands(file);
  const viewer = viewerFor(typeName(file), file.mimeType);
  const isNote = viewer === 'markdown' && hasText(file);
  const facts = [kindLabel(file), formatDate(file.updatedAt), formatBytes(file.size)]
    .filter(Boolean)
    .join(' · ');

  return (
    <section className={styles.detail} aria-label={file.name}>
      <Toolbar
        actions={
          <>
            <FileActions {...props} commands={commands} />
            {edge && <EdgeButtons {...edge} />}
          </>
        }
      >
        {edge?.back && <ThreadBack back={edge.back} />}
      </Toolbar>
      <CommandNotice notice={commands.notice} />
      {isNote ? (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls
        <article className={styles.note} tabIndex={0}>
          <FileHead file={file} facts={facts} />
          <hr />
          <FileText fileId={file.id} />
        </article>
      ) : (
        <>
          <div className={styles.over}>
            <FileHead file={file} facts={facts} />
          </div>
          <Body {...props} commands={commands} />
        </>
      )}
    </section>
  );
}

/** The library keeps the words of these, and reads them without a copy on this computer. */
function hasText({ mimeType = '' }: LibraryFile): boolean {
  return mimeType.startsWith('text/') || mimeType === 'application/json';
}

function Body({
  file,
  list,
  quickLook,
  commands,
  onSelect,
  onOpenSession,
}: FileDetailProps & { commands: FileCommands }) {
  const { files } = useApi();
  const { id, updatedAt = '', size = '' } = file;
  return (
    <FileViewerBody
      file={file}
      source={{
        revision: [id, updatedAt, size].join(':'),
        prepare: () => files.prepare(id),
        stay: stayBeforeFetch,
      }}
      frame={{ kind: 'file', fileId: id }}
      quickLook={quickLook}
      commands={commands}
      neighbours={imageNeighbours(list, id)}
      onStep={onSelect}
      onOpenSession={onOpenSession}
    />
  );
}

/** The file's name, under the toolbar, where there is room for it beside all that can be done. */
function FileHead({ file, facts }: { file: LibraryFile; facts: string }) {
  return (
    <header className={styles.head}>
      <h2 title={file.name}>{file.name}</h2>
      <p className={styles.facts}>
        <FileKindIcon file={file} />
        {facts}
      </p>
    </header>
  );
}

function EdgeButtons({ onExpand, onClose }: FileEdge) {
  return (
    <>
      {onExpand && <IconButton icon="expand" label={t('files.open-in-files')} onClick={onExpand} />}
      {onClose && <IconButton icon="close" label={t('common.close')} onClick={onClose} />}
    </>
  );
}

function CommandNotice({ notice }: Pick<FileCommands, 'notice'>) {
  if (!notice) return null;
  return (
    <div className={styles.notice}>
      {notice.error ? <InlineError>{notice.text}</InlineError> : <p role="status">{notice.text}</p>}
    </div>
  );
}
