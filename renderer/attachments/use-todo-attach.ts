import { type AttachDrop, useAttachDrop } from '../composer/attachments/use-attach-drop.tsx';
import { useAttachShortcut } from '../composer/attachments/use-attach-shortcut.ts';
import { useWindowPaste } from '../composer/attachments/use-window-paste.ts';
import type { TodoFiles } from './use-todo-files.ts';

/**
 * Lets a pane take files that are dropped on it, pasted in it, or chosen by the application menu. `titleField` is a
 * field outside the pane whose pastes are meant for it.
 */
export function useTodoAttach(
  files: TodoFiles,
  root: () => Element | null,
  titleField?: () => Element | null,
): AttachDrop {
  const { enabled, sessionId, pick } = files;
  const owns = (node: Node) => Boolean(root()?.contains(node) || titleField?.()?.contains(node));
  useWindowPaste(owns, enabled ? files : undefined, true);
  useAttachShortcut(root, false, enabled, pick);
  return useAttachDrop(
    files,
    enabled,
    sessionId === undefined ? 'files.attach.drop-todo' : 'files.attach.drop-session',
  );
}
