/**
 * Keeps at hand the history that an agent keeps itself, where the user may have gone on in its own application. For
 * a thread on this computer the daemon reads it; any other, and this one without a daemon, the back end fetches.
 */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import type { Now } from '../../base/schedule.ts';
import {
  filledText,
  isTexts,
  numberOf,
  present,
  readAll,
  recordOf,
  textOf,
} from '../../base/values/stored-values.ts';
import type { LocalTurn } from '../../conversation/events/local-turns.ts';
import type { AgentThread, ThreadRef, ThreadTurns } from '../../library/conversations/agent-thread.ts';
import type { Library } from '../../library/library.ts';
import { CoreUnavailableError } from '../daemon/core-errors.ts';
import type { DaemonThread, OpenThreadTurn } from '../daemon/daemon-protocol.ts';
import type { DesktopCore } from '../daemon/desktop-core.ts';
import type { AgentConversation } from './agent-conversation.ts';
import { mergeBoundedTurns, positionOf } from './bounded-turns.ts';

/** How long the daemon's word holds that a thread runs. */
const LOCAL_RUNNING_MS = 90_000;

export interface ThreadHistoryDeps {
  core: Pick<DesktopCore, 'ask'>;
  api: Pick<QuarroApi, 'refreshAgentHistory'>;
  library: Pick<
    Library,
    | 'agentThreadOf'
    | 'threadTurnsOf'
    | 'threadReplayOf'
    | 'setThreadTurns'
    | 'addThreadTurns'
    | 'setThreadRunning'
    | 'threadConversation'
  >;
  thisComputer: () => string | undefined;
  now: Now;
}

export interface ThreadHistory {
  /** Answers "read", "no_history", "unavailable", or the back end's word for how it went. */
  refresh: (sessionId: string) => Promise<string>;
  /** Says that a window still shows the conversation, so that its computer goes on watching the thread. */
  keepFollowing: (sessionId: string) => Promise<void>;
  keepFollowingThread: (thread: ThreadRef) => Promise<void>;
  /** A thread that is only looked at, as a conversation. */
  open: (thread: ThreadRef) => Promise<AgentConversation>;
  changed: (notice: DaemonThread, turns: readonly unknown[]) => Promise<void>;
  running: (notice: DaemonThread, open: OpenThreadTurn | undefined) => Promise<void>;
}

interface ThreadRead extends ThreadTurns {
  /** It is only the end of a longer thread. */
  bounded: boolean;
  /** The thread has no history. */
  empty: boolean;
}

/** "absent": no daemon runs. One that is too slow has answered, and the thread is unreadable. */
type Reading = ThreadRead | 'unreadable' | 'absent';

export function createThreadHistory({
  core,
  api,
  library,
  thisComputer,
  now,
}: ThreadHistoryDeps): ThreadHistory {
  const isHere = ({ deviceId }: ThreadRef) => deviceId === thisComputer();
  const isReadHere = (thread: AgentThread) => isHere(thread) && !thread.unmatched;

  async function readHere(
    thread: ThreadRef,
    sessionId?: string,
    following?: { renewOnly: true },
  ): Promise<Reading> {
    const { provider, workspaceId, threadId } = thread;
    const named = present({ provider, conversationId: sessionId ?? threadId, workspaceId, threadId });
    try {
      const answer = await core.ask({ op: 'history.read', ...named, known: [], ...following });
      return (answer.ok && readOf(answer.result)) || 'unreadable';
    } catch (failure) {
      if (failure instanceof CoreUnavailableError) return 'absent';
      throw failure;
    }
  }

  async function writeRead(thread: ThreadRef, read: ThreadRead, sessionId?: string): Promise<string> {
    const stored = read.bounded ? await library.threadReplayOf(thread) : undefined;
    if (read.bounded && read.turns.length === 0) {
      if (stored?.turns.length) return 'read';
      return read.empty ? 'no_history' : 'unavailable';
    }
    const { turns, bounds } = mergeBoundedTurns(stored, read);
    await library.setThreadTurns(thread, turns, sessionId, bounds);
    return 'read';
  }

  /** Answers whether a daemon was there to be told. */
  async function followHere(thread: ThreadRef, sessionId?: string): Promise<boolean> {
    const read = await readHere(thread, sessionId, { renewOnly: true }).catch(() => 'unreadable' as const);
    if (typeof read === 'object' && read.turns.length > 0) await writeRead(thread, read, sessionId);
    return read !== 'absent';
  }

  async function readFirst(thread: ThreadRef): Promise<void> {
    const read = isHere(thread) ? await readHere(thread).catch(() => undefined) : undefined;
    if (typeof read === 'object') await library.setThreadTurns(thread, read.turns, undefined, read.bounds);
  }

  function placeOf({ conversationId, ...thread }: DaemonThread) {
    const deviceId = thisComputer();
    const sessionId = conversationId === thread.threadId ? undefined : conversationId;
    return deviceId === undefined ? undefined : { thread: { ...thread, deviceId }, sessionId };
  }

  return {
    async refresh(sessionId) {
      const thread = await library.agentThreadOf(sessionId);
      if (!thread) return 'read';
      if (isReadHere(thread)) {
        if (thread.running) return 'read';
        const read = await readHere(thread, sessionId);
        if (read === 'unreadable') return 'unavailable';
        if (read !== 'absent') return writeRead(thread, read, sessionId);
      }
      return (await api.refreshAgentHistory(sessionId)).status;
    },
    async keepFollowing(sessionId) {
      const thread = await library.agentThreadOf(sessionId);
      if (!thread) return;
      if (isReadHere(thread) && (thread.running || (await followHere(thread, sessionId)))) return;
      await api.refreshAgentHistory(sessionId, { renewOnly: true });
    },
    async keepFollowingThread(thread) {
      if (isHere(thread)) await followHere(thread);
    },
    async open(thread) {
      if (!(await library.threadTurnsOf(thread))) await readFirst(thread);
      return library.threadConversation(thread);
    },
    async changed(notice, reported) {
      const place = placeOf(notice);
      const turns = readAll(reported, turnOf);
      if (place && turns.length > 0) await library.addThreadTurns(place.thread, turns, place.sessionId);
    },
    async running(notice, open) {
      const place = placeOf(notice);
      if (place)
        await library.setThreadRunning(place.thread, open, place.sessionId, now() + LOCAL_RUNNING_MS);
    },
  };
}

/** An answer without a list of turns is none: taken for an empty thread, it would wipe what is stored. */
function readOf(result: unknown): ThreadRead | undefined {
  const { turns: listed, bounded, empty, tailOrdinal } = recordOf(result);
  if (!Array.isArray(listed)) return undefined;
  const turns = readAll(listed, turnOf);
  const bounds = positionOf(turns.length, numberOf(tailOrdinal));
  return { turns, bounds, bounded: bounded === true, empty: empty === true };
}

/** A turn without the daemon's own marks, such as `unverified`. */
function turnOf(value: unknown): LocalTurn | undefined {
  const { id, aliases, user, reply, items, at } = recordOf(value);
  if (typeof id !== 'string') return undefined;
  return present({
    id,
    aliases: isTexts(aliases) ? aliases : undefined,
    user: textOf(user) ?? '',
    reply: textOf(reply) ?? '',
    items: Array.isArray(items) ? items : undefined,
    at: filledText(at),
  });
}
