/** What the back end says on the chat socket. A frame that can't be read is one of a kind that nobody knows. */
import {
  filledText,
  numberOf,
  oneOf,
  parsedRecord,
  present,
  recordOf,
  type StoredRecord,
  textOf,
} from '../../base/values/stored-values.ts';
import { parseNativeTurnFrame, parseTurnFrame } from '../../conversation/events/turn-frames.ts';
import { namedErrorCode } from '../../conversation/threads/tovra.ts';
import type { ChatSteer } from '../chat-turn.ts';
import type { LiveEvent } from '../live-event.ts';

/**
 * The two fields are independent: a frame without news is still acknowledged if it has a
 * messageId, or the back end would go on repeating it.
 */
export interface ServerFrame {
  /** Asks for an acknowledgement. */
  messageId?: string;
  news?: DataSync | ReplyChunk | TaskUpdate | Refusal | { kind: 'live'; event: LiveEvent };
}

/**
 * Its receiver acknowledges it, through the ack that is handed on with the event.
 */
interface DataSync {
  kind: 'dataSync';
  topic: string;
  action: string;
  resourceId?: string;
}

interface ReplyChunk {
  kind: 'chunk';
  requestId: string;
  /** The JSON text of one event of the reply. */
  data: string;
}

/** The state of one task in a chat's queue. */
export interface TaskUpdate {
  kind: 'task';
  taskId?: string;
  sessionId?: string;
  /**
   * Any text the back end sends, or empty when there is none. It decides whether the update is
   * acknowledged before or after it was handled.
   */
  status: string;
  errorCode?: string;
  /** The back end's word for why the task failed. */
  reason?: string;
  steer?: ChatSteer;
  turnWords?: string;
  ring: boolean;
}

/** The back end did not take one attempt to send a message. */
export interface Refusal {
  kind: 'refusal';
  requestId: string;
  /** A fault of its own, which says nothing about the message. */
  isFault: boolean;
  errorCode?: string;
  reason?: string;
}

/**
 * The time is needed only for native turn frames.
 */
export function parseServerFrame(text: string, now: number): ServerFrame {
  const frame = parsedRecord(text);
  return { messageId: textOf(frame.messageId), news: newsOf(frame, now) };
}

function newsOf(frame: StoredRecord, now: number): ServerFrame['news'] {
  const requestId = textOf(frame.requestId) ?? '';
  // There is no default: an unknown type gives no news.
  switch (frame.type) {
    case 'chatStreamChunk':
      // Turns of the desktop agent share the type of reply chunks, so they must be sorted out
      // first, or they would be added to a reply.
      if (frame.event === 'desktop_agent') return live(agentTurnEvent(frame.data, now));
      return { kind: 'chunk', requestId, data: textOf(frame.data) ?? '' };
    case 'chatResponseNotification': {
      const sessionId = textOf(frame.sessionId);
      return live(sessionId === undefined ? undefined : { type: 'chat', sessionId });
    }
    case 'dataSyncNotification':
      return dataSyncOf(frame);
    case 'agentTaskUpdate':
      return taskUpdateOf(frame);
    case 'error':
      // The fault is told by code, while errorCode is a separate field.
      return {
        kind: 'refusal',
        requestId,
        isFault: frame.code === 'INTERNAL_ERROR',
        errorCode: namedErrorCode(frame.errorCode),
        reason: textOf(recordOf(frame.details).error),
      };
  }
}

/**
 * Lets undefined through, so that an event that could not be read never reaches onLive as an empty
 * one.
 */
function live(event: LiveEvent | undefined): ServerFrame['news'] {
  return event && { kind: 'live', event };
}

/**
 * The native form is tried only when the first parser finds nothing.
 */
function agentTurnEvent(data: unknown, now: number): LiveEvent | undefined {
  const frame = parseTurnFrame(data);
  if (frame) return { type: 'turnFrame', frame };
  const native = parseNativeTurnFrame(data, now);
  return native && { type: 'nativeTurn', ...native };
}

/**
 * The messageId is required though it isn't returned, because without it the receiver's ack would
 * send nothing. A notice that lacks only its topic or action gives no news and is acknowledged at
 * once.
 */
function dataSyncOf({ messageId, topic, action, resourceId }: StoredRecord): DataSync | undefined {
  if (typeof messageId !== 'string' || typeof topic !== 'string' || typeof action !== 'string')
    return undefined;
  return { kind: 'dataSync', topic, action, resourceId: textOf(resourceId) };
}

/**
 * Unlike a change notice, an update is never turned away: fields that can't be read are left
 * undefined, and a missing status is empty. The reason sits in errorMessage, which is itself JSON
 * text.
 */
function taskUpdateOf(frame: StoredRecord): TaskUpdate {
  return {
    kind: 'task',
    taskId: textOf(frame.taskId),
    sessionId: textOf(frame.sessionId),
    status: textOf(frame.status) ?? '',
    errorCode: namedErrorCode(frame.errorCode),
    reason: textOf(parsedRecord(frame.errorMessage).error),
    steer: steerOf(frame),
    turnWords: filledText(frame.turnWords),
    ring: frame.source === 'ring' || frame.agentType === 'session-queue:audio_transcription',
  };
}

/**
 * All or nothing for the five fields that place a steer: sessionId and taskId from the frame,
 * into, seq and state from its steer record. If one is missing, or the state is none of the three,
 * the update goes on without a steer. A seq of 0 counts, as only its type is checked.
 */
function steerOf(frame: StoredRecord): ChatSteer | undefined {
  const { sessionId, taskId } = frame;
  const steer = recordOf(frame.steer);
  const { into, seq } = steer;
  const state = oneOf(['pending', 'taken', 'returned'], steer.state);
  if (typeof sessionId !== 'string' || typeof taskId !== 'string') return undefined;
  if (typeof into !== 'string' || typeof seq !== 'number' || !state) return undefined;
  // A typed message goes before a transcription. Here ring is true or absent and looks at the
  // source alone, whereas the update's own ring also looks at agentType.
  return present<ChatSteer>({
    sessionId,
    taskId,
    into,
    seq,
    state,
    text: filledText(frame.message) ?? filledText(frame.transcriptionText),
    rev: numberOf(steer.rev),
    at: textOf(frame.enqueuedAt),
    ring: frame.source === 'ring' ? true : undefined,
    takenAt: textOf(frame.takenAt),
  });
}
