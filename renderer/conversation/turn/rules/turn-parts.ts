/**
 * A turn into which the user sent more messages reads as an exchange: what the worker did until it took a message in,
 * the message, and how the worker went on.
 */
import type { SteeredMessage } from '../../../../main/conversation/message/steered-message.ts';
import type { ReplyStep } from '../../../../main/conversation/steps/reply-step.ts';
import { flowCut } from '../../../kit/threads/turn-flow.ts';
import { entryStep, isItem, type ShownTurn, type TurnEntry } from './shown-turn.ts';

export interface WorkerPart {
  kind: 'turn';
  key: string;
  turn: ShownTurn;
  last: boolean;
  /** Where its words begin in the whole turn's. */
  from: number;
  at?: string;
}

export interface UserPart {
  kind: 'user';
  id: string;
  text: string;
  message?: SteeredMessage;
  at?: string;
  ring: boolean;
  takenAt?: string;
  /** The worker has not taken it yet. */
  pending: boolean;
  read: boolean;
}

export type TurnPart = WorkerPart | UserPart;

/** What the worker did up to a message that it took in; the last stretch ends in none. */
interface Stretch {
  entries: TurnEntry[];
  end?: { message: ReplyStep; cut: number };
}

export function wholePart(turn: ShownTurn): WorkerPart {
  return { kind: 'turn', key: 'turn', turn, last: true, from: 0, at: turn.startedAt };
}

export function turnParts(turn: ShownTurn): TurnPart[] {
  const entries: readonly TurnEntry[] = turn.steps ?? turn.items ?? [];
  if (!entries.some(usersStep)) return [wholePart(turn)];

  const { stretches, untaken } = stretchesOf(entries, turn.text);
  const parts: TurnPart[] = [];
  let from = 0;
  let at = turn.startedAt;
  for (const { entries: own, end } of stretches) {
    const key = parts.some(({ kind }) => kind === 'turn') ? `part-${parts.length}` : 'turn';
    const piece = { ...turn, ...entriesFor(turn, own, from), text: turn.text.slice(from, end?.cut) };
    if (!end) {
      const startedAt = turn.status === 'completed' ? (at ?? turn.startedAt) : turn.startedAt;
      parts.push({ kind: 'turn', key, turn: { ...piece, startedAt }, last: true, from, at });
      break;
    }
    const takenAt = end.message.takenAt ?? end.message.at;
    if (own.length > 0 || piece.text.trim())
      parts.push({ kind: 'turn', key, turn: ended(piece, at, takenAt), last: false, from, at });
    parts.push(userPart(end.message));
    from = end.cut;
    at = takenAt;
  }
  return [...parts, ...untaken.map(userPart)];
}

/** Words that the product AI added to an agent's turn stay among its steps. */
function usersStep(entry: TurnEntry): ReplyStep | undefined {
  if (!isItem(entry)) return entry.you ? entry : undefined;
  const isSteered = entry.type === 'notice' && entry.notice.code === 'steered' && !entry.notice.author;
  return isSteered ? entryStep(entry) : undefined;
}

function stretchesOf(entries: readonly TurnEntry[], text: string) {
  let current: Stretch = { entries: [] };
  const stretches = [current];
  const untaken: ReplyStep[] = [];
  const placed = new Map<string | undefined, Stretch>();
  let cut = 0;
  for (const entry of entries) {
    const message = usersStep(entry);
    if (!message) {
      const stretch = placed.get(entry.parentId) ?? current;
      stretch.entries.push(entry);
      placed.set(entry.id, stretch);
    } else if (message.status === 'pending' || message.status === 'failed') {
      untaken.push(message);
    } else {
      if (entry.replyAt !== undefined) cut = Math.max(cut, flowCut(text, entry.replyAt));
      current.end = { message, cut };
      current = { entries: [] };
      stretches.push(current);
    }
  }
  return { stretches, untaken };
}

function entriesFor({ steps }: ShownTurn, entries: TurnEntry[], from: number) {
  const own = rebased(entries, from);
  return steps
    ? { steps: own.flatMap((entry) => (isItem(entry) ? [] : [entry])) }
    : { items: own.filter(isItem) };
}

/** The entries of a part whose words begin at `from`. */
function rebased(entries: readonly TurnEntry[], from: number): readonly TurnEntry[] {
  if (from === 0) return entries;
  return entries.map((entry) =>
    entry.replyAt === undefined ? entry : { ...entry, replyAt: Math.max(0, entry.replyAt - from) },
  );
}

function ended(piece: ShownTurn, startedAt?: string, finishedAt?: string): ShownTurn {
  const status = piece.status === 'running' ? 'running' : 'completed';
  return { ...piece, status, startedAt, finishedAt, request: undefined, undone: undefined };
}

function userPart({ id, title, message, at, ring, takenAt, status }: ReplyStep): UserPart {
  const pending = status === 'pending';
  return {
    kind: 'user',
    id,
    text: title,
    message,
    at,
    ring: ring === true,
    takenAt,
    pending,
    read: status === 'done',
  };
}
