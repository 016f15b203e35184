import { Button } from '../kit/controls/button.tsx';
import type { FileCommands } from '../kit/files/file-commands.ts';
import { FileKindIcon } from '../kit/files/file-kind-icon.tsx';
import { t } from '../kit/translator.ts';
import styles from './viewers.module.css';

export interface ViewedFile {
  id: string;
  name: string;
  mimeType?: string;
}

interface ExternalPreviewProps {
  file: ViewedFile;
  quickLook?: boolean;
  commands: FileCommands;
  /** Why it isn't shown here, where that isn't its kind. */
  reason?: string;
}

/** Stands for a file that is left to the system. */
export function ExternalPreview({ file, quickLook, commands, reason }: ExternalPreviewProps) {
  return (
    <div className={styles.external}>
      <FileKindIcon file={file} />
      <p>{reason ?? t(quickLook ? 'files.quick-look' : 'files.default-app')}</p>
      <div className={styles.buttons}>
        {quickLook !== undefined && (
          <Button kind="primary" size="small" onClick={quickLook ? commands.preview : commands.open}>
            {t(quickLook ? 'files.preview' : 'files.open')}
          </Button>
        )}
        <Button size="small" onClick={commands.reveal}>
          {t(quickLook ? 'files.show-in-finder' : 'files.show-in-folder')}
        </Button>
      </div>
    </div>
  );
}
