import type { SessionCommands } from '../commands/use-session-commands.tsx';
import type { EndedMeeting } from '../live/meeting-session.ts';
import type { Beside, DetailEdge, SessionOpeners } from './session-openers.ts';

export interface SessionDetailProps extends Pick<SessionOpeners, 'onAsk' | 'onSendTo'> {
  sessionId: string;
  /** The last meeting, if it is over: it may be this session. */
  meeting: EndedMeeting | undefined;
  /** Of the session's row. */
  tags: readonly string[];
  pinned: boolean;
  commands: SessionCommands;
  beside?: Beside;
  edge?: DetailEdge;
}
