/*
 * Shows the current folder's name as a button and opens a menu of the folders to choose from. It
 * keeps no choice of its own: a pick goes out through `onPick`, and the tick moves once the caller
 * passes a new `current`.
 */
import { Icon } from '../../kit/icons/icon.tsx';
import { Popover } from '../../kit/layers/popover.tsx';
import { MenuChoice, MenuFoot, MenuGroup } from '../../kit/menus/menu-rows.tsx';
import { t } from '../../kit/translator.ts';
import styles from './top-bar.module.css';

interface FolderMenuProps {
  /**
   * Ids are compared, passed on and used as React keys, so they must be unique; labels are only
   * shown and may repeat.
   */
  folders: readonly { id: string; label: string }[];
  /** The id and the name of the folder that the conversation works in. */
  current?: string;
  label?: string;
  onPick: (folderId: string) => void;
}

/** Moves a conversation to another folder that its computer shares. */
export function FolderMenu({ folders, current, label = '', onPick }: FolderMenuProps) {
  const caption = t('agent.folder.label');
  return (
    <Popover
      kind="menu"
      label={caption}
      className={styles.folders}
      trigger={({ open, toggle }) => (
        <button
          type="button"
          className={styles.quiet}
          aria-label={`${caption}: ${label}`}
          aria-haspopup="menu"
          aria-expanded={open}
          onClick={toggle}
        >
          <span className={styles.cut}>{label}</span>
          <Icon name="chevronDown" />
        </button>
      )}
    >
      {(close) => (
        <>
          <MenuGroup caption={caption}>
            {folders.map((folder) => (
              <MenuChoice
                key={folder.id}
                checked={folder.id === current}
                onPick={() => {
                  close();
                  // Picking the ticked folder only closes the menu, so the caller isn't asked to
                  // move a conversation to where it already is. Without a `current`, no folder is
                  // ticked and every pick is passed on.
                  if (folder.id !== current) onPick(folder.id);
                }}
              >
                {folder.label}
              </MenuChoice>
            ))}
          </MenuGroup>
          <MenuFoot>{t('agent.folder.foot')}</MenuFoot>
        </>
      )}
    </Popover>
  );
}
