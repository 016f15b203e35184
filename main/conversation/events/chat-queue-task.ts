import { numberOf, present, recordOf, type StoredRecord, textOf } from '../../base/values/stored-values.ts';

/** One task of a chat's queue, as the back end lists it. */
export interface ChatQueueTask {
  id: string;
  /** "chat_message", or "audio_transcription" for a voice note. */
  type: string;
  /** "ring" when it was spoken into the ring. */
  source: string;
  status: string;
  payload: StoredRecord;
  /** It waits to go into the task that runs. */
  steer?: { into: string; seq: number; state: 'pending'; rev?: number };
  steerRev?: number;
  steeredInto?: string;
  enqueuedAt?: string;
}

export function queueTask(value: unknown): ChatQueueTask | undefined {
  const task = recordOf(value);
  const id = textOf(task.id);
  const status = textOf(task.status);
  if (id === undefined || status === undefined) return undefined;
  return present<ChatQueueTask>({
    id,
    type: textOf(task.type) ?? 'chat_message',
    source: textOf(task.source) ?? 'chat_rpc',
    status,
    payload: recordOf(task.payload),
    steer: pendingSteer(recordOf(task.steer)),
    steerRev: numberOf(task.steerRev),
    steeredInto: textOf(task.steeredInto),
    enqueuedAt: textOf(task.enqueuedAt),
  });
}

function pendingSteer({ into, seq, state, rev }: StoredRecord): ChatQueueTask['steer'] {
  if (typeof into !== 'string' || typeof seq !== 'number' || state !== 'pending') return undefined;
  return present({ into, seq, state, rev: numberOf(rev) });
}
