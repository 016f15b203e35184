import { memo } from 'react';
import { fileKind } from '../../main/conversation/files/file-kinds.ts';
import type { ChangedFile } from '../../main/conversation/steps/edited-files.ts';
import { ChangeCounts } from '../conversation/changes/change-counts.tsx';
import { KIND_ICON } from '../kit/files/file-kind.ts';
import { Icon } from '../kit/icons/icon.tsx';
import { t } from '../kit/translator.ts';
import { isNewDocument, pathParts } from './diff/shown-file.ts';
import styles from './file-row.module.css';

export const FileRow = memo(function FileRow({ file }: { file: ChangedFile }) {
  return (
    <div className={styles.row}>
      <Icon name={KIND_ICON[fileKind(file.path)]} />
      <FileName path={file.path} />
      {file.new && <span className={styles.new}>{t('agent.changes-pane.new')}</span>}
      {!isNewDocument(file) && <ChangeCounts added={file.added} removed={file.removed} />}
    </div>
  );
});

export function FileName({ path }: { path: string }) {
  const { folder, name } = pathParts(path);
  return (
    <span className={styles.name} title={path}>
      <b>{name}</b>
      {folder && <small>{folder}</small>}
    </span>
  );
}
