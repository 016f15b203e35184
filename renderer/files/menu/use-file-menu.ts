/*
 * Joins the file menu to the app: gathers the tags, agents and recent threads it needs, opens it,
 * and carries out what was chosen. The hooks run with the component, but the context is put
 * together when the menu opens. Opening, previewing, revealing and renaming concern the first
 * file; sending, tagging, downloading and deleting take all of them.
 */
import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import { useItemRecipients } from '../../composer/recipients/use-item-recipients.ts';
import { useApi } from '../../kit/api.tsx';
import { useMenu } from '../../kit/menus/use-menu.ts';
import type { Elsewhere } from '../../kit/platform.ts';
import { tagVocabulary } from '../../kit/tags/tags.ts';
import { useRecentThreads } from '../../kit/threads/recent-threads.ts';
import type { FileActions } from '../actions/use-file-actions.tsx';
import type { FileOpeners } from '../file-openers.ts';
import { fileTarget } from '../file-openers.ts';
import { chooseFile, fileMenu, moreGroups } from './file-menu.ts';

interface FileMenuOptions extends FileOpeners {
  /** The whole list: its tags are offered. */
  all: readonly LibraryFile[];
  /**
   * Passed on as it is: undefined still offers the preview.
   */
  quickLook: boolean | undefined;
  actions: FileActions;
  onOpenElsewhere: (fileId: string, how: Elsewhere) => void;
}

/** Opens the menu of some files: at the pointer, or the shorter one under a button. */
export function useFileMenu(
  options: FileMenuOptions,
): (files: readonly LibraryFile[], under?: Element, withWays?: boolean) => void {
  const { all, quickLook, actions, onOpenElsewhere, onOpenSession, onSendTo } = options;
  const { files: system } = useApi();
  const agents = useItemRecipients();
  const recentThreads = useRecentThreads();
  const openMenu = useMenu();

  return (files, under, withWays) => {
    const [first] = files;
    // With no files there is nothing to offer, and no menu opens.
    if (!first) return;
    const { id, sessionId } = first;
    const ids = files.map((file) => file.id);
    // One object serves both building the menu and reading the choice, so ids that count places
    // still fit if the library changes while the menu is open.
    const context = {
      files,
      vocabulary: tagVocabulary(all),
      quickLook,
      agents,
      threads: recentThreads(),
    };
    // Without a button `under` is undefined, and so is the second argument; `fileMenu` then falls
    // back to all groups.
    const items = fileMenu(context, under && moreGroups(context, withWays));
    openMenu({ currentTarget: under ?? null }, items, (chosen) =>
      chooseFile(chosen, context, {
        preview: () => actions.run(system.preview(id)),
        open: () => actions.run(system.open(id)),
        reveal: () => actions.run(system.reveal(id)),
        openElsewhere: (how) => onOpenElsewhere(id, how),
        // The entry exists only where the first file has a session; the check also narrows the
        // type from optional to a string.
        openSession: () => sessionId && onOpenSession(sessionId),
        sendTo: (pick) => onSendTo(files.map(fileTarget), pick),
        tag: (choice) => actions.tag(ids, choice),
        download: () => actions.download(ids),
        rename: () => actions.askToRename(first),
        delete: () => actions.askToDelete(ids),
      }),
    );
  };
}
