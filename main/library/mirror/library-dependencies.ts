import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import type { ResultObserver } from '../../account/core-usage/result-observer.ts';
import type { LocalStore } from '../../account/stores/local-store.ts';
import type { Now, Schedule } from '../../base/schedule.ts';
import type { Trace } from '../../base/trace.ts';
import type { OpenTurns } from '../../conversation/events/open-turns.ts';
import type { AgentInfo } from '../../conversation/threads/agent-info.ts';
import type { RequestChange, TurnEnd } from '../../shell/attention/turn-banners.ts';
import type { LibraryChange } from '../library-change.ts';

/** What the library is given. */
export interface LibraryDependencies {
  api: QuarroApi;
  /** Opens the mirror of the signed-in account. */
  store: () => Promise<LocalStore>;
  outbox: () => Promise<LocalStore>;
  /** The present sign-in's number. */
  generation: () => number;
  userId: () => Promise<string>;
  now: Now;
  /** Milliseconds that never go back, to tell whether a fetch began before a delete. */
  monotonic: Now;
  schedule: Schedule;
  newId: () => string;
  trace: Trace;
  resultDelivery: (generation: number) => Promise<ResultObserver | undefined>;

  /** The product AI's turns that this computer has seen begin. */
  openTurn: OpenTurns['get'];
  endOpenTurn: OpenTurns['update'];
  endedTurns: OpenTurns['ended'];
  /** The id under which the back end has a session, once its create is settled; none when that was refused. */
  createSettled: (sessionId: string) => Promise<string | undefined>;
  /** The address that opens a conversation in its agent's own application. */
  appLink: (agent: AgentInfo) => string | undefined;

  onChange: (change: LibraryChange) => void;
  /** A session whose reply was unread has been read, here or elsewhere. */
  onRead: (sessionId: string) => void;
  /** The back end has the user's own notes as they are now. */
  onNotesSaved: (sessionId: string, text: string) => void;
  onTurnEnd: (end: TurnEnd) => void;
  onRequests: (change: RequestChange) => void;
  onAgentCompleted: (task: CompletedTask) => void;
}

export interface CompletedTask {
  owner: string;
  sessionId: string;
  provider: AgentInfo['provider'];
  taskId: string;
  /** The computer on which it ran. */
  deviceId: string;
}
