import { useApi } from '../../kit/api.tsx';
import { filesToAttach } from '../../kit/attachments/files-to-attach.ts';
import type { FileTaker } from './attach-controller.ts';

/** The page's own event, or React's. */
export type Paste = Pick<ClipboardEvent, 'clipboardData' | 'preventDefault'>;

/** Cancels a paste whose files it attaches; any other goes on as text. */
export function useAttachPaste(attach: FileTaker | undefined): (paste: Paste) => void {
  const { files } = useApi();
  return (paste) => {
    if (!attach || attach.sending) return;
    const pasted = filesToAttach(paste.clipboardData, (file) => Boolean(files.pathFor(file)));
    if (!pasted) return;
    paste.preventDefault();
    attach.add(pasted);
  };
}
