/** The ring as one account has it: its connection, presence and auto-send, joined to the account and its preferences. */
import { present } from '../../base/values/stored-values.ts';
import { type DictationPrefs, isPrefsPatch } from '../dictation-prefs.ts';
import type { DictationNotice } from '../dictation-state.ts';
import { isSameValue } from '../prefs/prefs-store.ts';
import { RING_PENDING_BYTES } from '../relay/relay-messages.ts';
import { createRingAutoSend } from '../ring/auto-send.ts';
import { answerRingAuth, statusOf } from '../ring/ring-auth.ts';
import { createRingConnection } from '../ring/ring-connection.ts';
import type { RingNotice } from '../ring/ring-link.ts';
import { createRingPresence } from '../ring/ring-presence.ts';
import type { RingSettings } from '../ring-settings.ts';
import type { DictationServiceDeps } from './service-deps.ts';

/** What the ring needs of the account's dictation. */
export interface RingSurroundings {
  owner: string;
  busy: () => boolean;
  askPermissions: () => Promise<unknown>;
  notice: (kind: DictationNotice) => void;
  autoSendChanged: () => void;
}

export const RING_OFF = { enabled: false, deviceId: null };
const PREPARATION_MS = 8_000;
const UNAVAILABLE = 'recognizer_unavailable';

const NOTICES: Record<RingNotice, DictationNotice> = {
  disconnected: 'ringDisconnected',
  reconnected: 'ringReconnected',
  manual: 'ringManual',
};

export function createAccountRing(deps: DictationServiceDeps, around: RingSurroundings) {
  const { platform, prefs, ringAllowed, log, schedule } = deps;
  const { owner } = around;
  const probes = new Set<(answer: string) => void>();
  let bindings: Pick<RingSettings, 'boundDevices' | 'bindingStatus'> = {};
  let bindingRequest = 0;
  let told: RingSettings | undefined;
  let disposed = false;

  const presence = createRingPresence({
    ...deps.ringPresence,
    schedule,
    // `connection` is declared further down and needs `presence.view` itself, so it is looked up
    // only when a view changes; naming it directly here would throw.
    changed: () => connection.holderChanged(),
  });
  const connection = createRingConnection({
    ...deps,
    allowed: ringAllowed,
    prefs: () => prefs.get().ring ?? RING_OFF,
    holder: presence.view,
    busy: around.busy,
    changed: onChanged,
    prepare: prepareRing,
    authorize: (request) => answerRingAuth(owner, request, (query) => deps.ringBindStatus(owner, query), log),
  });
  const autoSend = createRingAutoSend({
    ...deps,
    enabled: () => platform === 'darwin' && ringAllowed() && prefs.get().ringAutoSend === true,
    ready(generation) {
      const ring = connection.settings();
      // Both must hold: a link that was replaced in the meantime is ready under another
      // generation.
      return ring.status === 'ready' && ring.generation === generation;
    },
    changed: around.autoSendChanged,
  });

  /** The ring's settings as pages see them. */
  function ringSettings(): RingSettings {
    return present({ ...connection.settings(), ...bindings, previousDevice: prefs.get().ringIdentity });
  }

  function onChanged(ring: RingSettings, notice?: RingNotice): void {
    // Repeating the same value is cheap: presence sends a report only when something in it differs
    // from the last.
    presence.update({ enabled: ring.enabled });
    // Comes before `tellPages`, which reads `previousDevice` from the preferences and so shows an
    // identity learned just now.
    remember(ring);
    autoSend.sync();
    tellPages();
    if (notice) around.notice(NOTICES[notice]);
  }

  /** The connection speaks up at every sync, mostly with no news. */
  function tellPages(): void {
    const shown = ringSettings();
    if (isSameValue(shown, told)) return;
    told = shown;
    deps.onRing(shown);
  }

  function remember(ring: RingSettings): void {
    const before = prefs.get();
    const after = { ...before, ...learnedFrom(ring, before) };
    if (isSameValue(after, before)) return;
    // A failed write is only logged, so that auto-send and the pages still get the change; the
    // next change tries again, as the preferences still differ.
    try {
      prefs.commit(after);
      deps.onMenu();
    } catch {
      log('[ring.connection] could not remember the ring');
    }
  }

  /** A ring that is ready promises that a press will be transcribed: so the transcriber is tried first. */
  async function prepareRing(): Promise<string> {
    await around.askPermissions();
    // The account's ring may be disposed of while the user is being asked. A relay opened after
    // that would be in no one's hands, as `dispose` has already gone through `probes`.
    if (disposed) return UNAVAILABLE;
    return new Promise((resolve) => {
      const unavailable = () => answer(UNAVAILABLE);
      // Readiness, failure and the 8 s limit race for one answer. The first settles the promise,
      // and the trial relay is cancelled even when it was ready, since only the answer is wanted.
      const timer = schedule(unavailable, PREPARATION_MS);
      const relay = deps.relays(
        { dictationId: deps.uuid(), cleanup: prefs.get().cleanup, maxPendingBytes: RING_PENDING_BYTES },
        { onReady: () => answer('ready'), onResult: unavailable, onFailed: unavailable },
      );
      function answer(given: string): void {
        probes.delete(answer);
        timer.cancel();
        relay.cancel();
        resolve(given);
      }
      probes.add(answer);
      // Opened last, so that an answer that comes at once finds `relay` and `timer` set and itself
      // in `probes`.
      relay.open();
    });
  }

  /** Reads which rings are the account's. */
  async function refreshBindings(): Promise<void> {
    if (!ringAllowed()) return;
    bindingRequest += 1;
    const request = bindingRequest;
    // Of overlapping reads only the newest counts: when the answer to request 1 comes after
    // request 2 has begun, 1 no longer equals `bindingRequest` and the answer is dropped.
    const isLatest = () => !disposed && request === bindingRequest;
    // The devices known so far stay on show while loading; a failure below shows none.
    showBindings({ ...bindings, bindingStatus: 'loading' });
    try {
      const boundDevices = await deps.boundRings(owner);
      // Asked again because the permission may have gone while the read was under way.
      if (isLatest() && ringAllowed()) showBindings({ boundDevices, bindingStatus: 'ready' });
    } catch (failure) {
      if (!isLatest()) return;
      log(`[ring.bindings] failed status=${statusOf(failure)}`);
      showBindings({ bindingStatus: 'failed' });
    }
  }

  function showBindings(shown: typeof bindings): void {
    bindings = shown;
    tellPages();
  }

  function dispose(): void {
    disposed = true;
    // Each answer takes itself out of the set as the loop runs, which a `Set` allows, and lets a
    // waiting `prepareRing` return.
    for (const answer of probes) answer(UNAVAILABLE);
    autoSend.cancel();
    // Must come before `presence.dispose`: a disposed presence ignores updates, and the daemon
    // wouldn't hear that this computer no longer wants the ring.
    presence.update({ enabled: false });
    presence.dispose();
    connection.dispose();
  }

  return { connection, presence, autoSend, ringSettings, refreshBindings, dispose };
}

/** Which ring it is, so that it can be named while it is away, and that it has worked once. */
function learnedFrom(
  ring: RingSettings,
  { ringIdentity, ringSetup }: DictationPrefs,
): Partial<DictationPrefs> {
  const isReady = ring.status === 'ready';
  // Ids are compared without regard to case. Without a chosen ring the right side is undefined,
  // which no id equals, so no device is found.
  const device = ring.devices.find(({ id }) => id.toLowerCase() === ring.deviceId?.toLowerCase());
  const identified: unknown = { ringIdentity: { id: device?.id, name: device?.name, mac: device?.mac } };
  // A ready ring renews the identity each time; one that isn't ready only fills a gap, for an
  // account whose ring has connected before.
  const takesIdentity = isReady || (!ringIdentity && ringSetup?.connected);
  // Spreading a false or undefined condition adds no key, so what wasn't learned leaves the stored
  // preference as it was.
  return {
    ...(takesIdentity && isPrefsPatch(identified) && identified),
    ...(isReady && { ringSetup: { connected: true, dismissed: ringSetup?.dismissed ?? false } }),
  };
}
