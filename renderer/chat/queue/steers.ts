/** A steer is a queued message that the server offers to the running reply, takes into it, or gives back. */
import { present } from '../../../main/base/values/stored-values.ts';
import type { ChatQueue, ChatQueueRow } from '../../../main/chat/chat-queue.ts';
import type { ChatSteer } from '../../../main/chat/chat-turn.ts';
import { type ReplyStep, steeredStep, steerStepId } from '../../../main/conversation/steps/reply-step.ts';
import { type QueuedEntry, queuedTask } from './queued-rows.ts';

/** By the task of the queued message. */
export type Steers = ReadonlyMap<string, ChatSteer>;

export interface ShownSteer extends Pick<ChatSteer, 'taskId' | 'into' | 'seq' | 'at' | 'ring' | 'takenAt'> {
  text: string;
  taken: boolean;
}

/** A change of state needs a higher revision. */
export function newerSteer(held: ChatSteer | undefined, incoming: ChatSteer): boolean {
  if (!held) return true;
  return incoming.rev !== undefined && (held.rev === undefined || incoming.rev > held.rev);
}

export function withSteer(steers: Steers, incoming: ChatSteer): Steers {
  const held = steers.get(incoming.taskId);
  const holding = (steer: ChatSteer) => new Map(steers).set(steer.taskId, present(steer));
  if (!held || newerSteer(held, incoming))
    return holding({ ...incoming, at: incoming.at ?? held?.at, ring: incoming.ring ?? held?.ring });
  if (held.rev !== incoming.rev) return steers;
  const { at = incoming.at, ring = incoming.ring, takenAt = incoming.takenAt } = held;
  const addsNothing = at === held.at && ring === held.ring && takenAt === held.takenAt;
  return addsNothing ? steers : holding({ ...held, at, ring, takenAt });
}

/** The queue's rows tell of steers too: it is all that a page knows of them after it opened again. */
export function withQueueSteers(heard: Steers, queue: ChatQueue | undefined): Steers {
  if (!queue) return heard;
  return queue.waiting.reduce((steers, row) => {
    const steer = steerOfRow(queue.sessionId, row, steers.get(row.taskId));
    return steer ? withSteer(steers, steer) : steers;
  }, heard);
}

function steerOfRow(sessionId: string, row: ChatQueueRow, held?: ChatSteer): ChatSteer | undefined {
  const { taskId, steer, steerRev, at, ring } = row;
  if (steer) return { sessionId, taskId, ...steer, state: 'pending', at, ring: ring || undefined };
  if (steerRev === undefined) return undefined;
  return { sessionId, taskId, into: held?.into ?? '', seq: held?.seq ?? 0, state: 'returned', rev: steerRev };
}

export function steersOf(rows: readonly QueuedEntry[], steers: Steers): ShownSteer[] {
  const rowOfTask = new Map(
    rows.map((entry) => [queuedTask(entry), entry.kind === 'waiting' ? entry.row : entry]),
  );
  return [...steers.values()]
    .flatMap(({ taskId, into, seq, state, ring, takenAt, ...steer }): ShownSteer[] => {
      const row = rowOfTask.get(taskId);
      const [text, at] = [steer.text ?? row?.text, steer.at ?? row?.at];
      if (state === 'returned' || !text) return [];
      return [
        present({ taskId, into, seq, text, taken: state === 'taken', at, ring: ring || undefined, takenAt }),
      ];
    })
    .sort((one, other) => one.seq - other.seq);
}

/** The reply's steps, then the steered messages that neither they nor the saved rows hold. */
export function withSteers(
  steps: readonly ReplyStep[],
  steers: readonly ShownSteer[],
  held: readonly ReplyStep[],
): ReplyStep[] {
  const known = new Set([...steps, ...held].map(({ id }) => id));
  const added = steers.flatMap(({ taskId, text, taken, at, ring, takenAt }) => {
    const id = steerStepId(taskId);
    return known.has(id) ? [] : steeredStep({ id, text, pending: !taken, at, ring, takenAt });
  });
  return [...steps, ...added];
}
