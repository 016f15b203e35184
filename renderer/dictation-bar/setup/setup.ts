/**
 * The panel that leads to a first dictation, with the keys or with a ring: when it is open, and the words of that try.
 * While it is open it asks for the permissions again and again, since the system doesn't tell when one is given.
 */
import { repeat } from '../../../main/base/repeat.ts';
import type { Schedule } from '../../../main/base/schedule.ts';
import type { BarBridge, LatestDictation } from '../../../main/dictation/bar/bar-bridge.ts';
import { createStore } from '../../kit/data/store.ts';
import type { BridgeState, FollowedCore } from '../bridge-state.ts';
import { unanswered, whileHolding } from '../waiting.ts';
import { needsSetup, opensSetup } from './setup-steps.ts';

export interface SetupState {
  open: boolean;
  /** It is the ring that is being set up. */
  ringStep: boolean;
  /** The words of the try. */
  practice?: string;
  /** The closing card stands in the panel's place. */
  done: boolean;
}

export const PERMISSION_POLL_MS = 1_000;
export const PRACTICE_SHOWN_MS = 1_500;
export const SET_MS = 4_000;

const CLOSED: SetupState = { open: false, ringStep: false, done: false };

export type Setup = ReturnType<typeof createSetup>;

export function createSetup(bridge: BarBridge, core: FollowedCore, schedule: Schedule) {
  const state = createStore(CLOSED);
  const change = (changed: Partial<SetupState>) => state.set({ ...state.get(), ...changed });
  let before = core.known.get();
  let offered = false;
  /** The newest dictation as the panel became ready: only a later one is the try. */
  let baseline: { id: string | undefined } | undefined;

  const show = () => change({ open: true });

  function beginAgain(next: SetupState): void {
    baseline = undefined;
    waitForTry(false);
    state.set(next);
  }

  const hide = () => beginAgain(CLOSED);
  const showRing = () => beginAgain({ open: true, ringStep: true, done: false });

  const askPermissions = () => unanswered(bridge.permissions().then(core.takePermissions));
  const pollPermissions = whileHolding(() => repeat(schedule, askPermissions, PERMISSION_POLL_MS).cancel);

  const waitForTry = whileHolding(() => {
    let isWaiting = true;
    const read = () => unanswered(bridge.latest().then((latest) => isWaiting && takeLatest(latest)));
    const stopListening = bridge.onHistoryChange(read);
    read();
    return () => {
      isWaiting = false;
      stopListening();
    };
  });

  function takeLatest(latest: LatestDictation | null): void {
    baseline ??= { id: latest?.id };
    if (!latest?.text || latest.id === baseline.id) return;
    if (!state.get().ringStep || latest.source === 'ring') change({ practice: latest.text });
  }

  const showPractice = whileHolding(() => schedule(() => change({ done: true }), PRACTICE_SHOWN_MS).cancel);
  const showClosingCard = whileHolding(() => schedule(hide, SET_MS).cancel);

  const takeKeys = whileHolding(() => {
    bridge.ringSetupActive(true).catch(hide);
    return () => unanswered(bridge.ringSetupActive(false));
  });

  function keepRunning(): void {
    const { open, ringStep, practice, done } = state.get();
    pollPermissions(open);
    takeKeys(ringStep);
    waitForTry(open && !practice && isReady(core.known.get(), ringStep));
    showPractice(Boolean(practice) && !ringStep);
    showClosingCard(done);
  }

  function followCore(): void {
    const [was, is] = [before, core.known.get()];
    before = is;
    const isFirstOffer = !offered && needsSetup(is.permissions);
    offered ||= is.permissions !== null;
    if (isFirstOffer || opensSetup(was.state, is.state, is.permissions)) show();

    if (state.get().ringStep) {
      const isAnotherRing =
        was.ring?.generation !== is.ring?.generation || was.ring?.deviceId !== is.ring?.deviceId;
      if (is.ring?.supported === false) hide();
      else if (isAnotherRing) showRing();
    }
    keepRunning();
  }

  state.subscribe(keepRunning);
  core.known.subscribe(followCore);
  return { state, show, showRing, hide };
}

function isReady({ permissions, ring }: BridgeState, ringStep: boolean): boolean {
  if (ringStep) return permissions?.accessibility === 'granted' && ring?.status === 'ready';
  return permissions !== null && !needsSetup(permissions);
}
