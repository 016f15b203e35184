/** What the system can do with a file of the library. */
import { useState } from 'react';
import type { Anchor } from '../../../main/shell/windows/window-records.ts';
import { useApi } from '../api.tsx';
import { failureText } from '../data/failure-text.ts';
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

/** Whether the system shows quick previews; unknown until the core has said. */
export function useQuickLook(): boolean | undefined {
  const { files } = useApi();
  const read = useAsync(() => files.capabilities(), 'file-capabilities');
  return read.status === 'error' ? false : read.data?.quickLook;
}
