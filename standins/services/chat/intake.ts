/** A message arrives: it becomes a task in its chat's queue, once, however often it is sent. */
import { listOf, present, type StoredRecord, textOf } from '../../../main/base/values/stored-values.ts';
import type { Asked } from '../back-end/call.ts';
import type { StoredChatTask } from '../back-end/chats/chat-queue.ts';
import { putRow } from '../back-end/rows.ts';
import { withQuotedWords } from '../back-end/sessions/events.ts';
import { isRefused } from './scenes.ts';

/**
 * A known task comes back with `isNew` false, so the caller can tell a repeated message from a new
 * one. A refusal carries a code, and then nothing has been stored.
 */
export type Intake = { task: StoredChatTask; isNew: boolean } | { refusal: string };

export function takeMessage(asked: Asked, frame: StoredRecord): Intake {
  const { account, stamp } = asked;
  const { message, replyTo, control, composition, sourceSessionId, sourceMessageId } = frame;
  const id = textOf(frame.taskId);
  // Stands before the other checks, so a message that was taken once gets its task again even if
  // its session is gone by now.
  const known = account.chatTasks.find((task) => task.id === id);
  if (known) return { task: known, isNew: false };
  const session = account.sessions.find((each) => each.id === frame.sessionId);
  if (!session) return { refusal: 'session_not_found' };
  if (!id || typeof message !== 'string' || isRefused(message)) return { refusal: 'invalid_message' };

  // Tasks of this chat in whatever status. The new one isn't among them yet: with three there, a
  // steering message gets `seq` 3.
  const inChat = account.chatTasks.filter(({ sessionId }) => sessionId === session.id);
  const running = inChat.find(({ status }) => status === 'running');
  // Only a plain message can steer a running reply. An answer to a card, or a chat that belongs to
  // an agent, gets an ordinary task that waits its turn.
  const maySteer = listOf(frame.clientCapabilities).includes('steer-run') && !control && !session.state.agent;
  const task = present<StoredChatTask>({
    id,
    sessionId: session.id,
    type: 'chat_message',
    source: frame.source === 'ring' ? 'ring' : 'chat_rpc',
    status: 'queued',
    payload: present({
      message,
      replyTo,
      control,
      sourceSessionId,
      sourceMessageId,
      sourceThread: composition && { composition: withQuotedWords(asked, composition) },
    }),
    steer:
      running && maySteer && message
        ? { into: running.id, seq: inChat.length, state: 'pending', rev: 1 }
        : undefined,
    enqueuedAt: stamp(),
  });
  return { task: putRow(account.chatTasks, task), isNew: true };
}
