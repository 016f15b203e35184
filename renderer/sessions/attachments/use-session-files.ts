import { SESSION_ATTACHMENTS } from '../../../main/account/feature-flags.ts';
import type { SessionAttachments } from '../../../main/library/records/session-detail.ts';
import { sessionHolder } from '../../attachments/uploads.ts';
import { useTodoAttach } from '../../attachments/use-todo-attach.ts';
import { type TodoFiles, useTodoFiles } from '../../attachments/use-todo-files.ts';
import type { AttachDrop } from '../../composer/attachments/use-attach-drop.tsx';
import { useExperiments } from '../../kit/status/experiments.ts';

/**
 * The files attached to a session, and what lets its screen take more: those dropped on it, pasted in `root`, or
 * chosen by the application menu.
 */
export function useSessionFiles(
  sessionId: string | undefined,
  listed: SessionAttachments['files'] | undefined,
  root: () => Element | null,
  deleting = 0,
): { files: TodoFiles; drop: AttachDrop } {
  const { flags } = useExperiments();
  const files = useTodoFiles(sessionHolder(sessionId ?? ''), {
    listed,
    enabled: sessionId !== undefined && flags[SESSION_ATTACHMENTS] === true,
    sessionId: sessionId ?? '',
    deleting,
  });
  return { files, drop: useTodoAttach(files, root) };
}
