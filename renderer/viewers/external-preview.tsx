import { dotted } from '../../main/base/values/text.ts';
import { typeName } from '../../main/conversation/files/file-kinds.ts';
import { Button } from '../kit/controls/button.tsx';
import { type FileCommands, usePreviewable } from '../kit/files/file-commands.ts';
import { kindLabel } from '../kit/files/file-kind.ts';
import { FileKindIcon } from '../kit/files/file-kind-icon.tsx';
import { formatBytes } from '../kit/formats/time.ts';
import { t } from '../kit/translator.ts';
import styles from './external-preview.module.css';
import type { ViewedFile } from './frame/viewer.ts';

export interface ExternalPreviewProps {
  file: ViewedFile;
  quickLook?: boolean;
  commands: Pick<FileCommands, 'preview' | 'open' | 'reveal'>;
  /** Why it isn't shown here, where that isn't its kind. */
  reason?: string;
  openLabel?: string;
  /** The system's previews are no choice here. */
  openOnly?: boolean;
}

/** Stands for a file that is left to the system. */
export function ExternalPreview(props: ExternalPreviewProps) {
  const { file, quickLook, commands, openLabel = t('files.open'), openOnly = false } = props;
  const answer = usePreviewable(typeName(file), openOnly ? undefined : quickLook);
  const previewable = openOnly ? quickLook === true : answer;
  const ownReason = quickLook
    ? t('files.quick-look')
    : t(previewable ? 'files.preview-handler' : 'files.default-app');
  return (
    <div className={styles.card}>
      <FileKindIcon file={file} />
      <div className={styles.words}>
        <strong title={file.name}>{file.name}</strong>
        <small>{dotted(kindLabel(file), formatBytes(file.size))}</small>
      </div>
      <p>{props.reason ?? ownReason}</p>
      <div className={styles.buttons}>
        {previewable !== undefined && (
          <Button kind="primary" size="small" onClick={previewable ? commands.preview : commands.open}>
            {previewable ? t('files.preview') : openLabel}
          </Button>
        )}
        {previewable && (
          <Button size="small" onClick={commands.open}>
            {t('files.open-default')}
          </Button>
        )}
        <Button size="small" onClick={commands.reveal}>
          {revealLabel(quickLook)}
        </Button>
      </div>
    </div>
  );
}

/** The system with quick previews has a name of its own for its file manager. */
export function revealLabel(quickLook: boolean | undefined): string {
  return t(quickLook ? 'files.show-in-finder' : 'files.show-in-folder');
}
