import type { NativeTurnFrame, TurnFrame } from '../conversation/events/turn-frames.ts';
import type { ChatSteer } from './chat-turn.ts';

/** What the chat socket brings besides the replies to this computer's own messages. */
export type LiveEvent =
  | { type: 'connected' }
  | DataSyncEvent
  | ChatEvent
  | { type: 'turnFrame'; frame: TurnFrame }
  | ({ type: 'nativeTurn' } & NativeTurnFrame)
  | ({ type: 'steer' } & ChatSteer);

/** Something of the account changed on the back end, which repeats the notice until it is acknowledged. */
export interface DataSyncEvent {
  type: 'dataSync';
  topic: string;
  action: string;
  resourceId?: string;
  /** For the receiver to call once it has acted on the notice. */
  ack: () => void;
}

/** A chat has a new reply or, with a status, news of a turn that isn't followed here. */
export interface ChatEvent {
  type: 'chat';
  sessionId: string;
  taskId?: string;
  /** As the back end words it. */
  status?: string;
  /** The user's words that the turn answers. */
  message?: string;
  ring?: boolean;
}
