import { useApi } from '../../kit/api.tsx';
import { useFileList } from '../../kit/data/library-lists.ts';
import { useAsync } from '../../kit/data/use-cached.ts';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { useQuickLook } from '../../kit/files/file-commands.ts';
import { useGone } from '../../kit/references/use-gone.ts';
import type { FileOpeners } from '../file-openers.ts';
import { FileDetail } from './file-detail.tsx';
import { DeletedFile, type FileEdge, PaneNotice } from './pane-notice.tsx';

interface FilePaneProps extends FileOpeners {
  fileId: string;
  edge: FileEdge;
}

/** A file beside something else, or alone in the middle. It need not be one that the Files section lists. */
export function FilePane({ fileId, edge, ...openers }: FilePaneProps) {
  const { library } = useApi();
  const read = useAsync(() => library.getFile(fileId), `file:${fileId}`, ['files']);
  const isGone = useGone([{ kind: 'file', id: fileId }]);
  const isListed = useFileList().data?.some(({ id }) => id === fileId);
  const quickLook = useQuickLook();

  // What was read of it is still known when it is deleted.
  if (isGone({ kind: 'file', id: fileId })) return <DeletedFile edge={edge} />;
  const file = read.data?.file;
  if (file)
    return (
      <FileDetail
        {...openers}
        file={file}
        list={[file]}
        quickLook={quickLook}
        edge={isListed ? edge : { ...edge, onExpand: undefined }}
      />
    );
  return (
    <PaneNotice edge={edge}>
      {read.status === 'error' && <ErrorNotice message={read.message} onRetry={read.reload} />}
    </PaneNotice>
  );
}
