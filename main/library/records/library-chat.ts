import type { ItemReference } from '../../conversation/message/item-reference.ts';
import type { LibrarySession, ReadState } from './library-session.ts';
import type { NorivaTurn } from './noriva-turn.ts';

/** A chat with the product AI. */
export interface LibraryChat extends LibrarySession, ReadState {
  /** False once the chat is known to hold none. */
  hasMessages?: boolean;
  /** Named in the first message. */
  references?: ItemReference[];
  /** The sessions the chat asks about. */
  askSessionIds?: string[];
  /** The to-do whose chat this is. */
  todoId?: string;
  /** The product AI opened the chat by itself. */
  pickup?: 'proactive';
  turn?: NorivaTurn;
  /** The conversation it was started from, and the one at the top of its tree. */
  parent?: string;
  root?: string;
  /** The user cut it loose from its parent. */
  detached?: true;
  main?: true;
  working?: true;
}
