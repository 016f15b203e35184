/** The agents' own history on this computer, with what each turn changed so that it can be taken back. */
import type { CoreAnswer, CoreRequest, DaemonThread } from '../../../main/agents/daemon/daemon-protocol.ts';
import type { LocalTurn } from '../../../main/conversation/events/local-turns.ts';
import type { Credentials } from './back-end-link.ts';
import { type Change, PROJECT, put } from './example-project.ts';
import { read, sha256, workspaces, write } from './state.ts';

/**
 * Keeps threads, their turns and each task's file changes in one object, loaded once and written
 * back whole to history.json after a change. A thread that gets a turn moves to the front, which
 * is what makes the first entry the latest. The core's requests are answered from the same object,
 * and its session list is narrowed to the present pairing.
 */
interface History {
  threads: {
    thread: DaemonThread;
    turns: LocalTurn[];
    /** Under which it began: who signs in here next finds no thread of the one before. */
    pairing: string;
  }[];
  /** By task. */
  checkpoints: Record<string, Change[]>;
}

const history = read<History>('history.json') ?? { threads: [], checkpoints: {} };

const presentPairing = () => sha256(read<Credentials>('credentials.json')?.deviceToken ?? '');

export const latestThread = (): DaemonThread | undefined => history.threads[0]?.thread;

export function keepTurn(thread: DaemonThread, turn: LocalTurn): void {
  const known = history.threads.find((each) => each.thread.threadId === thread.threadId);
  const others = history.threads.filter((each) => each !== known);
  // A known thread keeps the pairing it began under, even if the credentials have changed since.
  const pairing = known?.pairing ?? presentPairing();
  history.threads = [{ thread, turns: [...(known?.turns ?? []), turn], pairing }, ...others];
  write('history.json', history);
}

export const changesOf = (taskId: string) => history.checkpoints[taskId] ?? [];

export function makeChange(taskId: string, change: Change): void {
  // The change is stored before the project file is touched, so if the write to the project fails,
  // its checkpoint is already there.
  history.checkpoints[taskId] = [...changesOf(taskId), change];
  write('history.json', history);
  put(change.path, change.after);
}

export function answerCore(request: CoreRequest): CoreAnswer {
  if (request.op === 'recent.folders') return { ok: true, result: { folders: [PROJECT] } };
  if (request.op === 'sessions.list') {
    const pairing = presentPairing();
    // The filter comes before the slice, so the limit counts this pairing's threads and not those
    // of another.
    const own = history.threads.filter((each) => each.pairing === pairing);
    return { ok: true, result: { sessions: own.slice(0, request.limit).map(sessionOf) } };
  }
  const turns = history.threads.find(({ thread }) => thread.threadId === request.threadId)?.turns ?? [];
  return { ok: true, result: { turns, empty: turns.length === 0 } };
}

function sessionOf({ thread, turns }: History['threads'][number]) {
  const { provider, threadId, workspaceId } = thread;
  return {
    provider,
    threadId,
    workspaceId,
    title: turns[0]?.user,
    folder: workspaces().find(({ id }) => id === workspaceId)?.label,
    lastActive: Date.parse(turns.at(-1)?.at ?? ''),
    busy: false,
  };
}
