/**
 * Keeps the library current while the chat socket is connected: what the back end pushes becomes refreshes. The lines
 * of a running meeting come many times a second and have a lane of their own, so that they never delay a list.
 */
import { describeError, QuarroApiError } from '../../account/back-end/quarro-api-error.ts';
import type { Schedule } from '../../base/schedule.ts';
import type { ChatEvent, DataSyncEvent, LiveEvent } from '../../chat/live-event.ts';
import type { NativeTurnFrame } from '../../conversation/events/turn-frames.ts';
import type { Library } from '../library.ts';
import type { ListKind } from '../library-operations.ts';
import { createLane, type Piece } from './lane.ts';
import { planFor, type SyncPlan } from './sync-plan.ts';

export interface LiveSyncDeps {
  library: Pick<
    Library,
    | 'forget'
    | 'sync'
    | 'syncChat'
    | 'syncMainChat'
    | 'syncAll'
    | 'prefetchDetails'
    | 'setLiveRunning'
    | 'applyTurnFrame'
  >;
  schedule: Schedule;
  /** Fails when the account's computers could not be listed. */
  refreshDevices: () => Promise<unknown>;
  /** Reads again to which conversation the ring speaks. */
  refreshConversation: () => Promise<unknown>;
  /** Sends the agent messages and thread starts that wait in the outbox. */
  resumeWrites: () => void;
  peopleChanged: () => void;
  /** Whether to-dos know whose they are, and so change with the people. */
  contextLayer: () => boolean;
}

export interface LiveSync {
  handle: (event: LiveEvent) => void;
  /** Reads everything again, after a time in which notices may have been missed. */
  catchUp: () => void;
  /** Forgets the notices that wait, without acknowledging them. */
  close: () => void;
}

export function createLiveSync(deps: LiveSyncDeps): LiveSync {
  const { library, schedule, refreshDevices, refreshConversation } = deps;
  const lanes = { lists: createLane(schedule), ticks: createLane(schedule) };
  const newestNativeTurns = new Map<string, symbol>();

  function handle(event: LiveEvent): void {
    if (event.type === 'connected') reconnect();
    else if (event.type === 'nativeTurn') showNativeTurn(event).catch(logged('native turn'));
    else if (event.type === 'turnFrame') library.applyTurnFrame(event.frame).catch(logged('live turn'));
    else if (event.type !== 'steer') takeNotice(event);
  }

  function reconnect(): void {
    catchUp();
    void Promise.allSettled([refreshDevices(), refreshConversation()]);
    deps.resumeWrites();
  }

  function catchUp(): void {
    library
      .syncAll()
      .then(() => library.prefetchDetails())
      .catch(logged('catch-up'));
  }

  /** The reply is read first, so that no moment shows neither the running turn nor what it said. */
  async function showNativeTurn({ conversationId, running, replied }: NativeTurnFrame): Promise<void> {
    const token = Symbol();
    newestNativeTurns.set(conversationId, token);
    if (replied) await Promise.allSettled([library.syncChat(conversationId, true)]);
    if (newestNativeTurns.get(conversationId) !== token) return;
    newestNativeTurns.delete(conversationId);
    await library.setLiveRunning(conversationId, running);
  }

  function takeNotice(event: ChatEvent | DataSyncEvent): void {
    const isPushed = event.type === 'dataSync';
    const ack = isPushed ? event.ack : () => undefined;
    const isTick = isPushed && event.topic === 'sessions' && event.action === 'events-appended';
    const plan = planFor(event);
    if (plan) lanes[isTick ? 'ticks' : 'lists'].push({ pieces: piecesOf(plan), ack });
    else ack();
  }

  function piecesOf({
    forget = [],
    lists = [],
    chats = [],
    mainChat,
    devices,
    settings,
    people,
  }: SyncPlan): Piece[] {
    const pieces: Piece[] = [];
    for (const id of forget) pieces.push([`forget:${id}`, () => library.forget(id)]);
    for (const kind of lists) pieces.push([`list:${kind}`, () => syncList(kind)]);
    // A pull that runs may have been answered before the change, and nobody would ask again.
    for (const id of chats) pieces.push([`chat:${id}`, () => library.syncChat(id, true)]);
    if (mainChat) pieces.push([`main:${mainChat}`, () => library.syncMainChat(mainChat)]);
    if (devices) pieces.push(['devices', refreshDevices]);
    if (settings) pieces.push(['settings', refreshConversation], ['main-chat', () => library.syncMainChat()]);
    if (people) pieces.push(['people', followPeople]);
    return pieces;
  }

  async function syncList(kind: ListKind): Promise<void> {
    try {
      await library.sync(kind);
    } catch (failure) {
      const hasNoTodos =
        kind === 'todos' && failure instanceof QuarroApiError && failure.code === 'NOT_IN_BETA';
      if (!hasNoTodos) throw failure;
    }
  }

  async function followPeople(): Promise<void> {
    deps.peopleChanged();
    if (deps.contextLayer()) await syncList('todos');
  }

  return {
    handle,
    catchUp,
    close() {
      lanes.lists.close();
      lanes.ticks.close();
    },
  };
}

function logged(work: string): (failure: unknown) => void {
  return (failure) => console.error(`[live-sync] ${work} failed:`, describeError(failure));
}
