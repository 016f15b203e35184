/*
 * Shows a shared folder with its path, its first few permissions and a menu of what can be done
 * with it. The permissions are looked up by the folder's path, and each choice in the menu is
 * handed to the parent.
 */
import type { ListedFolder } from '../../../../main/agents/folders/shared-folder.ts';
import { t } from '../../../kit/translator.ts';
import { MoreMenu } from '../../rows/more-menu.tsx';
import { Row } from '../../rows/row.tsx';
import { LabelField } from '../label-field.tsx';
import { tildify } from '../tildify.ts';
import styles from './folder-row.module.css';
import { grantLine } from './grant-words.ts';
import type { Grants } from './use-grants.ts';

/**
 * Keeps a folder with many permissions short; the rest appear as a number.
 */
const SHOWN_GRANTS = 2;

interface FolderRowProps {
  folder: ListedFolder;
  grants: Grants;
  renaming: boolean;
  onStartRenaming: () => void;
  /**
   * Receives what the label field finishes with, possibly nothing.
   */
  onRename: (text?: string) => void;
  onSetDefault: () => void;
  onOpenGrants: () => void;
  onRemove: () => void;
}

export function FolderRow(props: FolderRowProps) {
  const { folder, grants, renaming, onRename } = props;
  const { onStartRenaming, onSetDefault, onOpenGrants, onRemove } = props;
  const { path, label, isDefault } = folder;
  const held = grants.of(path);
  // With 5 permissions, 2 are written out and 3 are counted. With two or fewer this is zero or
  // negative, and the counting line is left out.
  const more = held.length - SHOWN_GRANTS;
  // The menu follows the folder: the default one can't be made default again, and stopping
  // permissions is offered only where some are held.
  return (
    <Row
      icon="files"
      title={
        renaming ? (
          <LabelField label={label} onFinish={onRename} />
        ) : (
          <>
            {label}
            {isDefault && <span className={styles.tag}>{t('agents.folders.default')}</span>}
          </>
        )
      }
      detail={
        <span className={styles.lines}>
          <span title={path}>{tildify(path)}</span>
          {held.slice(0, SHOWN_GRANTS).map((grant) => (
            <span key={grant.id}>{grantLine(grant, grants.titleOf)}</span>
          ))}
          {more > 0 && <span>{t('work.tray.more', { count: more })}</span>}
        </span>
      }
    >
      <MoreMenu
        name={label}
        items={[
          !isDefault && { label: t('agents.folders.set-default'), onPick: onSetDefault },
          { label: t('agents.folders.rename'), onPick: onStartRenaming },
          held.length > 0 && { label: t('agents.grants.stop'), onPick: onOpenGrants },
          { label: t('common.remove'), onPick: onRemove, apart: true },
        ]}
      />
    </Row>
  );
}
