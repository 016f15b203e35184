/**
 * A development aid: gives one chosen ring another gesture map, once, and logs whether the ring takes it and reports
 * its gestures under it. It has no part in dictation.
 */
import type { EnvironmentName } from '../../account/build-settings.ts';
import { isRingMAC } from '../../account/dictation/ring-address.ts';
import type { Now } from '../../base/schedule.ts';
import type { DictationEvent, DictationEvents, SendCommand } from '../helper-events.ts';
import type { RingSettings } from '../ring-settings.ts';

export interface GestureProbeDeps {
  environment: EnvironmentName;
  platform: string;
  /** The address of the ring to probe. */
  mac: string | undefined;
  events: Pick<DictationEvents, 'subscribe'>;
  /** Only while the ring is supported. */
  ring: () => RingSettings | undefined;
  idle: () => boolean;
  send: SendCommand;
  log: (line: string) => void;
  now: Now;
  uuid: () => string;
}

/**
 * An echo must match it in order as well as in content.
 */
const PROBE_MAP = [3, 1, 3, 2];

/** Gives what stops it. */
export function createRingGestureProbe(deps: GestureProbeDeps): () => void {
  const { environment, platform, mac } = deps;
  // Outside these conditions nothing is subscribed, and the caller still gets a function to call.
  if (environment !== 'dev' || platform !== 'darwin' || !isRingMAC(mac)) return () => undefined;

  // Tells this probe's answers and gestures from those under any other configuration.
  const configurationId = `probe:${deps.uuid()}`;
  let capable = false;
  let attempted = false;
  let stopped = false;
  // Set once the helper has taken the request, and dropped when the link it was made on is gone.
  let probed: { generation: string; applied: boolean } | undefined;

  function note(event: string, details?: object): void {
    deps.log(JSON.stringify({ type: 'ringGestureProbe', at: deps.now(), event, ...details }));
  }

  // The order matters: a helper event has no generation and returns early below, so the capability
  // and the retirement must be settled first.
  function handle(event: DictationEvent): void {
    if (stopped) return;
    if (event.type === 'helper') {
      capable = event.state === 'ready' && Boolean(event.capabilities?.includes('ringGesturesV2'));
    }
    const ring = deps.ring();
    if (probed && (!capable || probed.generation !== ring?.generation)) {
      probed = undefined;
      note('retired');
    }
    if (ring?.status !== 'ready' || !('generation' in event) || event.generation !== ring.generation) return;
    if (event.type === 'ringStatus' && event.state === 'ready') request(ring, event.generation);
    else if ('configurationId' in event && event.configurationId === configurationId) observe(event);
  }

  // Being busy or not yet capable does not use up the one attempt: a later ready status may still
  // ask.
  function request(ring: RingSettings, generation: string): void {
    if (attempted || !capable || !ring.enabled || !deps.idle()) return;
    const identity = [...ring.devices, ring.previousDevice].find((device) => device?.id === ring.deviceId);
    // A ring whose address is unknown is left alone too, as undefined differs from the wanted
    // address.
    if (identity?.mac !== mac) return;
    // Set before sending, so that a refused command is not tried again either.
    attempted = true;
    const taken = deps.send({
      type: 'ring',
      action: 'gestures',
      generation,
      configurationId,
      map: PROBE_MAP,
    });
    if (taken) probed = { generation, applied: false };
    note(taken ? 'requested' : 'failed');
  }

  function observe(event: DictationEvent): void {
    if (probed && event.type === 'ringGestureConfig') {
      const isEchoed =
        event.appliedConfigurationId === configurationId && event.map?.join() === PROBE_MAP.join();
      // Every configuration event decides this anew: an 'applying' after 'applied' stops the
      // reports until a matching echo comes.
      probed.applied = event.state === 'applied' && isEchoed;
      // An 'applied' with a wrong or absent map is logged as 'invalid_echo'; other states go to
      // the log under their own names.
      note(event.state === 'applied' && !isEchoed ? 'invalid_echo' : event.state);
    } else if (probed?.applied && event.type === 'ringGesture') {
      note('report', { gesture: event.gesture, phase: 'trigger', hasStream: event.stream !== '0' });
    }
  }

  // After every other listener, so that the ring's state has taken the same event.
  const unsubscribe = deps.events.subscribe((event) => queueMicrotask(() => handle(event)));
  return () => {
    // Unsubscribing doesn't take back a microtask that is already queued, so handle checks this
    // flag as well.
    stopped = true;
    unsubscribe();
  };
}
