/** What the system can do with a file of the library. */
import { useState } from 'react';
import type { Anchor } from '../../../main/shell/windows/window-records.ts';
import { useApi } from '../api.tsx';
import { failureText } from '../data/failure-text.ts';
import { useAnswer } from '../data/use-answer.ts';
import { useAsync } from '../data/use-cached.ts';
import { t } from '../translator.ts';

export interface FileCommands {
  /** What came of the last command. It stays until the next. */
  notice?: { text: string; error: boolean };
  preview: () => void;
  open: () => void;
  browser: () => void;
  reveal: () => void;
  share: (at?: Anchor) => void;
}

export function useFileCommands({ id }: { id: string }): FileCommands {
  const { files } = useApi();
  const [notice, setNotice] = useState<FileCommands['notice']>();

  function run(command: Promise<void>) {
    setNotice(undefined);
    command.catch((error) => setNotice({ text: failureText(error, t('files.went-wrong')), error: true }));
  }

  return {
    notice,
    preview: () => run(files.preview(id)),
    open: () => run(files.open(id)),
    browser: () => run(files.browser(id)),
    reveal: () => run(files.reveal(id)),
    share: (at) => run(files.share(id, at)),
  };
}

/** What the system offers for files; unknown until the core has said. */
function useCapabilities() {
  const { files } = useApi();
  const read = useAsync(() => files.capabilities(), 'file-capabilities');
  return read.status === 'error' ? { quickLook: false, share: false } : read.data;
}

/** Whether the system shows quick previews. */
export function useQuickLook(): boolean | undefined {
  return useCapabilities()?.quickLook;
}

export function useCanShare(): boolean {
  return useCapabilities()?.share ?? false;
}

/** Whether the system has a preview for a file of this name. Where it previews nearly all, it isn't asked. */
export function usePreviewable(name: string, quickLook: boolean | undefined): boolean | undefined {
  const { files } = useApi();
  const asks = quickLook === false;
  const answer = useAnswer(async () => asks && files.previewable(name), `${asks}:${name}`);
  if (!asks) return quickLook;
  return answer.status === 'failed' ? false : answer.status === 'ready' ? answer.result : undefined;
}
