/**
 * Plays one recording. Nothing is fetched before the first play: until then a seek only moves the place from which it
 * will begin. The position changes several times a second and is therefore a store of its own, which only those follow
 * who show it.
 */
import type { ProductObservation } from '../../../main/shell/analytics/page-events.ts';
import { createStore, type Store } from '../data/store.ts';
import { createListenedAudio } from './heard-time.ts';

export const SPEEDS = [0.5, 1, 1.25, 1.5, 2] as const;
export type Speed = (typeof SPEEDS)[number];

/** So much of a recording counts as the whole of it. */
const HEARD_ALL = 0.9;

export interface Playback {
  playing: boolean;
  /** The recording is being fetched. */
  loading: boolean;
  /** The last play came to nothing. */
  failed: boolean;
  /** As the recording itself says, once it is there. */
  measuredMs?: number;
}

const AT_REST: Playback = { playing: false, loading: false, failed: false };

type Started = Extract<ProductObservation, { event: 'recording.playback_started' }>;
type Completed = Extract<ProductObservation, { event: 'recording.playback_completed' }>;
type Untitled<Event extends Started | Completed> = Pick<Event, 'event'> & {
  properties: Omit<Event['properties'], 'session_id'>;
};
/** Without the session, which the player doesn't know. */
export type PlaybackEvent = Untitled<Started> | Untitled<Completed>;

export interface PlayerDeps {
  /** Where the recording can be played from. */
  address: () => Promise<string>;
  /** Outlives the recording: the next one plays as fast. */
  speed: Store<Speed>;
  report: (event: PlaybackEvent) => void;
}

export type Player = ReturnType<typeof createPlayer>;

export function createPlayer({ address, speed, report }: PlayerDeps) {
  const state = createStore(AT_REST);
  /** Where the playback stands, in milliseconds. */
  const position = createStore(0);
  let element: HTMLAudioElement | undefined;
  let knownMs = 0;

  const change = (part: Partial<Playback>) => state.set({ ...state.get(), ...part });
  const durationMs = () => state.get().measuredMs ?? knownMs;

  function audio(): HTMLAudioElement {
    element ??= newElement();
    return element;
  }

  function newElement() {
    const made = new Audio();
    made.preload = 'none';
    made.playbackRate = speed.get();
    const listening = followListening(made, durationMs, report);
    // An element that was let go of still says that it pauses.
    const on = (name: string, act: () => void) =>
      made.addEventListener(name, () => {
        listening(name);
        if (made === element) act();
      });
    on('play', () => change({ playing: true }));
    for (const end of ['pause', 'ended']) on(end, () => change({ playing: false }));
    // Sound that breaks off doesn't pause.
    on('error', () => change({ playing: false, failed: true }));
    on('timeupdate', () => position.set(made.currentTime * 1000));
    on('loadedmetadata', () => {
      if (Number.isFinite(made.duration)) change({ measuredMs: made.duration * 1000 });
    });
    for (const other of ['playing', 'seeking', 'seeked', 'waiting', 'ratechange']) on(other, () => {});
    return made;
  }

  /** Plays from wherever the position is once the recording is there. */
  async function play() {
    const playing = audio();
    const isCurrent = () => playing === element;
    try {
      if (!fetched()) {
        change({ loading: true, failed: false });
        const source = await address();
        if (!isCurrent()) return;
        playing.src = source;
        playing.playbackRate = speed.get();
        playing.currentTime = position.get() / 1000;
      }
      await playing.play();
    } catch (failure) {
      if (isCurrent() && !isBrokenOff(failure)) change({ failed: true });
    } finally {
      if (isCurrent()) change({ loading: false });
    }
  }

  /** The element, once it has the recording; none while that is yet to come, or where it broke off. */
  const fetched = () => (element?.src && !element.error ? element : undefined);

  function moveTo(ms: number) {
    const moved = fetched();
    if (moved) {
      // At once: the element tells of a seek only after the next look at its position.
      moved.dispatchEvent(new Event('seeking'));
      moved.currentTime = ms / 1000;
    }
    position.set(ms);
  }

  const seekTo = (ms: number) => moveTo(Math.max(0, Math.min(ms, durationMs() || ms)));

  return {
    state,
    position,
    /** For as long as the recording itself hasn't said how long it is. */
    expectMs(ms = 0) {
      knownMs = ms;
    },
    /** While the recording is being fetched it has nothing to turn on or off. */
    toggle() {
      if (state.get().loading) return;
      if (fetched()?.paused === false) element?.pause();
      else void play();
    },
    /** Asked for again while the recording is being fetched, the newest place counts. */
    playFrom(ms: number) {
      moveTo(ms);
      if (!state.get().loading) void play();
    },
    seekTo,
    seek: (fraction: number) => seekTo(fraction * durationMs()),
    seekBy: (ms: number) => seekTo(position.get() + ms),
    cycleSpeed() {
      speed.set(SPEEDS[(SPEEDS.indexOf(speed.get()) + 1) % SPEEDS.length] ?? 1);
      if (element) element.playbackRate = speed.get();
    },
    /** Nobody shows it any more. Should somebody again, it begins anew. */
    close() {
      const left = element;
      element = undefined;
      left?.pause();
      state.put(AT_REST);
    },
  };
}

/** A pause that comes before the sound has begun. */
function isBrokenOff(failure: unknown): boolean {
  return failure instanceof DOMException && failure.name === 'AbortError';
}

const BREAKS = ['seeking', 'seeked', 'waiting', 'pause', 'ended', 'ratechange'];
const ENDS = ['waiting', 'pause', 'ended'];

/** Tells when somebody begins to listen, and once when they have heard it all. */
function followListening(
  audio: HTMLAudioElement,
  durationMs: () => number,
  report: (event: PlaybackEvent) => void,
): (event: string) => void {
  const playback_session_id = crypto.randomUUID();
  const heard = createListenedAudio();
  let started = false;
  let completed = false;

  function sample() {
    const duration = durationMs();
    const listened = heard.sample({
      at: audio.currentTime * 1000,
      clock: performance.now(),
      playing: !audio.paused && !audio.seeking,
      speed: audio.playbackRate,
      duration,
    });
    if (completed || duration <= 0 || listened / duration < HEARD_ALL) return;
    completed = true;
    report({
      event: 'recording.playback_completed',
      properties: {
        playback_session_id,
        listened_duration_ms: listened,
        completion_ratio: Math.min(1, listened / duration),
        completion_rule_version: 'union90_v1',
      },
    });
  }

  return (event) => {
    if (BREAKS.includes(event) || event === 'playing') heard.discontinuity();
    if (ENDS.includes(event)) started = false;
    if (event === 'playing' && !started) {
      started = true;
      report({
        event: 'recording.playback_started',
        properties: { playback_session_id, resumed: audio.currentTime > 0.5 },
      });
    }
    if (event === 'playing' || event === 'timeupdate') sample();
  };
}
