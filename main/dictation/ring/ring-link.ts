/**
 * The link to the ring: how it stands, and how it is tried for. Attempts follow a loss at growing intervals within a
 * budget of five minutes; after that the ring is left alone until something gives new hope. What makes it try, or
 * stop trying, is decided in `ring-connection.ts` and `ring-reports.ts`.
 */
import type { Now, Schedule, Scheduled } from '../../base/schedule.ts';
import { present } from '../../base/values/stored-values.ts';
import type { FoundRing, RingSettings } from '../ring-settings.ts';
import { createRecentSet } from './recent-set.ts';
import type { RingCommand } from './ring-messages.ts';
import type { HolderView } from './ring-presence.ts';

export type RingNotice = 'disconnected' | 'reconnected' | 'manual';

export interface RingLinkDeps {
  allowed: () => boolean;
  prefs: () => { enabled: boolean; deviceId: string | null };
  send: (command: RingCommand) => boolean;
  holder: () => HolderView;
  /** Before each connect. Answers "ready", or the reason why the ring would be of no use now. */
  prepare: () => Promise<string>;
  changed: (settings: RingSettings, notice?: RingNotice) => void;
  log: (line: string) => void;
  now: Now;
  schedule: Schedule;
}

interface LinkState
  extends Pick<RingSettings, 'status' | 'reason' | 'generation' | 'attempts' | 'scanSequence'> {
  devices: FoundRing[];
  info: Pick<RingSettings, 'battery' | 'firmware'>;
  enabled?: boolean;
  supported?: boolean;
  helperReady?: boolean;
  sleeping?: boolean;
  locked?: boolean;
  scanning?: boolean;
  disposed?: boolean;
  /** The budget ran out. */
  timedOut?: boolean;
  /** The user was told that the ring is gone, and not yet that it is back. */
  outage?: boolean;
  /** The user asked to clear an unfinished dictation that only the next link can clear. */
  discardPending?: boolean;
  /** A connect went out whose generation isn't known yet; and how many such were given up before it was. */
  launched?: boolean;
  abandoned: number;
  /** In a row. */
  failures: number;
  /** Rises whenever a link is given up: an answer that was awaited across that counts for nothing. */
  operation: number;
}

export const RING_RECONNECT_WINDOW_MS = 300_000;
const RETRY_DELAYS_MS = [0, 2_000, 5_000, 10_000, 20_000];
const LONGEST_RETRY_DELAY_MS = 30_000;
const RETIRED_GENERATIONS = 32;

export type RingLink = ReturnType<typeof createRingLink>;

export function createRingLink({
  allowed,
  prefs,
  send,
  holder,
  prepare,
  changed,
  log,
  now,
  schedule,
}: RingLinkDeps) {
  const state: LinkState = {
    status: 'disconnected',
    attempts: 0,
    scanSequence: 0,
    devices: [],
    info: {},
    abandoned: 0,
    failures: 0,
    operation: 0,
  };
  const retired = createRecentSet<string>(RETIRED_GENERATIONS);
  let retry: { at: number; timer: Scheduled } | undefined;
  let budget: { retryUntil: number; timer: Scheduled } | undefined;
  let lastLogged = '';

  const isWanted = () => Boolean(state.enabled) && allowed();
  const isUsable = () => state.helperReady && state.supported && !state.sleeping;
  const waitsForHolder = () =>
    state.status === 'paused' && (state.reason === 'another_computer' || state.reason === 'awaiting_holder');
  /** Whether the ring may come back without the user's doing. */
  const canRecover = () => isWanted() && state.status !== 'blocked' && !waitsForHolder();
  const isOverBudget = () => budget !== undefined && now() >= budget.retryUntil;

  function settings(): RingSettings {
    const { status, devices, scanSequence, attempts, reason, generation, info } = state;
    const { enabled, deviceId } = prefs();
    return present({
      supported: Boolean(state.supported) && allowed(),
      enabled: !state.disposed && enabled && allowed(),
      deviceId,
      status,
      devices,
      scanSequence,
      attempts,
      reason,
      generation,
      nextRetryAt: retry?.at,
      ...info,
      holderName: waitsForHolder() ? holder().name : undefined,
    });
  }

  function publish(notice?: RingNotice): void {
    const line = `[ring.connection] state=${state.status} reason=${state.reason ?? 'none'} attempt=${state.attempts}`;
    if (line !== lastLogged) log(line);
    lastLogged = line;
    changed(settings(), notice);
  }

  function become(status: RingSettings['status'], reason?: string): void {
    state.status = status;
    state.reason = reason;
  }

  function show(status: RingSettings['status'], reason?: string): void {
    become(status, reason);
    publish();
  }

  /** The user hears of an outage once, however many attempts fail in it. */
  function openOutage(): void {
    if (state.outage) return;
    state.outage = true;
    publish('disconnected');
  }

  /** Gives up the link, or the attempt at one: nothing that is still reported of it counts. */
  function retire(): void {
    cancelRetry();
    if (state.generation) retired.add(state.generation);
    else if (state.launched) state.abandoned += 1;
    state.info = {};
    state.operation += 1;
    state.launched = false;
    state.generation = undefined;
  }

  function disconnect(): void {
    send({ type: 'ring', action: 'disconnect' });
  }

  function cancelRetry(): void {
    retry?.timer.cancel();
    retry = undefined;
  }

  function startBudget(): void {
    stopBudget();
    state.timedOut = false;
    budget = {
      retryUntil: now() + RING_RECONNECT_WINDOW_MS,
      timer: schedule(expire, RING_RECONNECT_WINDOW_MS),
    };
  }

  function stopBudget(): void {
    budget?.timer.cancel();
    budget = undefined;
  }

  function renewBudget(): void {
    state.discardPending = false;
    state.failures = 0;
    startBudget();
  }

  /** Gives up the connection: nothing is tried for any more, and nothing is held against the next attempt. */
  function standDown(): void {
    cancelRetry();
    stopBudget();
    state.discardPending = false;
    state.timedOut = false;
    state.outage = false;
    state.failures = 0;
  }

  function expire(): void {
    stopBudget();
    state.discardPending = false;
    state.timedOut = true;
    retire();
    if (state.enabled) disconnect();
    const wasBusy = state.status === 'preparing' && state.reason?.startsWith('busy_');
    if (state.status !== 'blocked') become('paused', wasBusy ? state.reason : 'retry_timeout');
    publish();
  }

  /** Whether the ring is another computer's, or not known to be this one's. */
  function holdForHolder(): boolean {
    const { known, you } = holder();
    if (you) return false;
    standDown();
    show('paused', known ? 'another_computer' : 'awaiting_holder');
    return true;
  }

  function attempt(): void {
    // Timers stand still while the computer sleeps; the clock doesn't.
    if (isOverBudget()) {
      expire();
      return;
    }
    cancelRetry();
    if (state.timedOut || !isWanted() || !isUsable() || holdForHolder()) return;
    const { deviceId } = prefs();
    if (deviceId) void prepareAndConnect(deviceId);
    else show('blocked', 'device_required');
  }

  async function prepareAndConnect(deviceId: string): Promise<void> {
    retire();
    const { operation } = state;
    show('preparing');
    const answer = await prepare().catch(() => 'recognizer_unavailable');
    if (operation !== state.operation || !isWanted() || !isUsable() || holdForHolder()) return;
    if (answer === 'ready') return connect(deviceId);
    state.discardPending = false;
    if (answer === 'accessibility') return show('blocked', answer);
    state.reason = answer;
    retryLater();
  }

  function connect(deviceId: string): void {
    become('connecting');
    state.attempts += 1;
    state.launched = true;
    if (!send({ type: 'ring', action: 'connect', deviceId })) {
      state.launched = false;
      state.helperReady = false;
      become('paused', 'helper_unavailable');
    }
    publish();
  }

  function retryLater(): void {
    if (state.timedOut || !state.enabled || !state.helperReady || state.sleeping) return;
    cancelRetry();
    const delay = RETRY_DELAYS_MS[state.failures] ?? LONGEST_RETRY_DELAY_MS;
    state.failures += 1;
    retry = { at: now() + delay, timer: schedule(attempt, delay) };
    show('reconnecting', state.reason);
  }

  return {
    state,
    retired,
    settings,
    isWanted,
    isUsable,
    isOverBudget,
    waitsForHolder,
    canRecover,
    publish,
    become,
    show,
    openOutage,
    retire,
    disconnect,
    cancelRetry,
    startBudget,
    stopBudget,
    renewBudget,
    standDown,
    holdForHolder,
    attempt,
    retryLater,
  };
}
