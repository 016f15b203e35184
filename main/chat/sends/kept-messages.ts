import type { LocalStore } from '../../account/stores/local-store.ts';
import { heldWrite, type NewChat, type OutboxWrite } from '../../account/stores/outbox-writes.ts';
import type { ChatSend } from '../../conversation/message-list/kept-writes.ts';

/** The message of a task, while the back end isn't known to have it. */
export function keptMessage(outbox: LocalStore, taskId: string): ChatSend | undefined {
  const write = readable(outbox, taskId);
  return write?.kind === 'chat' ? write : undefined;
}

/** The chat of this id, while the back end has yet to make it. */
export function chatToMake(outbox: LocalStore, chatId: string): NewChat | undefined {
  const write = readable(outbox, chatId);
  return write?.kind === 'newChat' ? write : undefined;
}

/** An outbox is closed when its account leaves, also under a turn that still runs. */
function readable(outbox: LocalStore, key: string): OutboxWrite | undefined {
  try {
    return heldWrite(outbox, key);
  } catch {
    return undefined;
  }
}
