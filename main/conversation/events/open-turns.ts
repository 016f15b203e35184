/**
 * The product AI's turns between the moment they are queued or start, here or on another device, and the
 * moment the synced chat shows their end. Nothing of this is stored: after a restart the events alone speak.
 */
import { present } from '../../base/values/stored-values.ts';

export interface OpenTurn {
  taskId?: string;
  /** ISO time at which this computer saw the turn open. */
  startedAt: string;
  /** The user's words that the turn answers, once known. */
  message?: string;
  /** Spoken into the ring. */
  ring?: true;
}

/** A turn that a newer one replaced before its end was seen. */
export type HeldTurn = OpenTurn & { taskId: string; message: string };

export interface TurnUpdate {
  sessionId: string;
  taskId?: string;
  status: string;
  message?: string;
  ring?: boolean;
}

export interface OpenTurns {
  update: (update: TurnUpdate) => void;
  get: (sessionId: string) => OpenTurn | undefined;
  ended: (sessionId: string) => readonly HeldTurn[] | undefined;
  /** The chat whose open turn has this task. */
  sessionOf: (taskId: string) => string | undefined;
  clear: () => void;
}

export function endsTurn(status: string): boolean {
  return status === 'completed' || status === 'failed' || status === 'aborted';
}

export function createOpenTurns({
  onChange,
  now = Date.now,
}: {
  onChange: () => void;
  now?: () => number;
}): OpenTurns {
  const open = new Map<string, OpenTurn>();
  const held = new Map<string, HeldTurn[]>();

  function update({ sessionId, taskId, status, message, ring }: TurnUpdate): void {
    const current = open.get(sessionId);
    if (endsTurn(status)) end(sessionId, taskId, current);
    else if (current && current.taskId === taskId) complete(sessionId, current, message, ring);
    else if (status === 'running' || (status === 'queued' && !current)) {
      if (current) hold(sessionId, current);
      const startedAt = new Date(now()).toISOString();
      open.set(sessionId, present<OpenTurn>({ taskId, startedAt, message, ring: ring ? true : undefined }));
      onChange();
    }
  }

  /** Later news of the same turn can only add what was missing. */
  function complete(sessionId: string, current: OpenTurn, message?: string, ring?: boolean): void {
    const addsWords = !current.message && Boolean(message);
    const addsRing = !current.ring && Boolean(ring);
    if (!addsWords && !addsRing) return;
    open.set(sessionId, { ...current, ...(addsWords && { message }), ...(addsRing && { ring: true }) });
    onChange();
  }

  function hold(sessionId: string, { taskId, message, ...turn }: OpenTurn): void {
    if (taskId && message)
      held.set(sessionId, [...(held.get(sessionId) ?? []), { ...turn, taskId, message }]);
  }

  function end(sessionId: string, taskId: string | undefined, current: OpenTurn | undefined): void {
    const turns = held.get(sessionId) ?? [];
    const others = turns.filter((turn) => turn.taskId !== taskId);
    if (others.length < turns.length) {
      if (others.length > 0) held.set(sessionId, others);
      else held.delete(sessionId);
    } else {
      const isOther = taskId && current?.taskId && taskId !== current.taskId;
      if (!current || isOther) return;
      open.delete(sessionId);
    }
    onChange();
  }

  return {
    update,
    get: (sessionId) => open.get(sessionId),
    ended: (sessionId) => held.get(sessionId),
    sessionOf: (taskId) => [...open].find(([, turn]) => turn.taskId === taskId)?.[0],
    clear: () => {
      if (open.size === 0 && held.size === 0) return;
      open.clear();
      held.clear();
      onChange();
    },
  };
}
