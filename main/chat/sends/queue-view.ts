/** A chat's queue on the back end, as the pages show it. */
import type { ChatTaskList } from '../../account/back-end/chat-queue.ts';
import {
  filledText,
  listOf,
  present,
  recordOf,
  type StoredRecord,
  textOf,
} from '../../base/values/stored-values.ts';
import type { ChatQueueTask } from '../../conversation/events/chat-queue-task.ts';
import { endsTurn } from '../../conversation/events/open-turns.ts';
import { composedView } from '../../conversation/message/composition.ts';
import { quotedAuthorOf } from '../../conversation/message/message-reference.ts';
import type { ChatQueue, ChatQueueRow, RemoveOutcome } from '../chat-queue.ts';

/** The states of a voice note that is still on its way to the back end. */
const RECEIVING = ['syncing', 'uploading', 'upload-success'];

type Again = NonNullable<ChatQueueRow['again']>;

export function chatQueueOf(sessionId: string, { version, tasks }: ChatTaskList): ChatQueue {
  return present<ChatQueue>({
    sessionId,
    version,
    active: tasks.find(({ status }) => status === 'running')?.id,
    waiting: tasks.filter(({ status }) => status !== 'running' && !endsTurn(status)).map(rowOf),
  });
}

/** What came of a removal, by the status that the task had when it was to be removed. */
export function removeOutcome(status: string): RemoveOutcome {
  if (status === 'running') return 'running';
  return endsTurn(status) ? 'ran' : 'removed';
}

function rowOf(task: ChatQueueTask): ChatQueueRow {
  const { payload, steer } = task;
  const preparing = preparingOf(task);
  const text = preparing ? undefined : filledText(payload.message);
  const resume = Boolean(payload.control);
  const { composition } = recordOf(payload.sourceThread);
  const canGoAgain = task.type === 'chat_message' && text && !resume && !steer;
  return present<ChatQueueRow>({
    taskId: task.id,
    text,
    composed: composedView(composition),
    preparing,
    ring: task.source === 'ring',
    resume,
    steer: steer && present({ into: steer.into, seq: steer.seq, rev: steer.rev }),
    steerRev: task.steerRev,
    at: task.enqueuedAt,
    again: canGoAgain ? againOf(payload, recordOf(composition)) : undefined,
  });
}

function preparingOf({ type, status, payload }: ChatQueueTask): ChatQueueRow['preparing'] {
  if (RECEIVING.includes(status)) return 'receiving';
  const lacksWords = type === 'audio_transcription' && !filledText(payload.message);
  return status === 'transcribing' || lacksWords ? 'transcribing' : undefined;
}

/** A quote goes again as a reply to the quoted message, and so is taken out of the words. */
function againOf(payload: StoredRecord, composition: StoredRecord): Again {
  const [quote] = listOf(composition.quotes);
  const sessionId = textOf(payload.sourceSessionId);
  const messageId = textOf(payload.sourceMessageId);
  return present<Again>({
    words: quote ? composedView({ ...composition, quotes: [] })?.words : undefined,
    replyTo: referenceOf(recordOf(payload.replyTo ?? quoted(recordOf(quote)))),
    source: sessionId !== undefined && messageId !== undefined ? { sessionId, messageId } : undefined,
  });
}

function quoted({ messageId, author, text }: StoredRecord): StoredRecord | undefined {
  return typeof author === 'string'
    ? { messageId, author: quotedAuthorOf(author), excerpt: text }
    : undefined;
}

function referenceOf({ messageId, author, excerpt }: StoredRecord): Again['replyTo'] {
  if (typeof messageId !== 'string') return undefined;
  return present({ messageId, author: textOf(author), excerpt: textOf(excerpt) });
}
