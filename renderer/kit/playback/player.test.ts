/*
 * Checks the player's fetching, seeking and state against an audio element that makes no sound. A
 * test holds back the address, asks things of the player, then answers and lets the waiting play
 * go on. What the element was told is compared in seconds, while the player is asked in
 * milliseconds.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createStore } from '../data/store.ts';
import { later, settle } from '../page.fixture.ts';
import { createPlayer, type Speed } from './player.ts';

/** As much of the platform's element as a player needs: it plays whatever it is given. */
class SilentAudio extends EventTarget {
  static made: SilentAudio[] = [];
  src = '';
  currentTime = 0;
  paused = true;
  error: object | null = null;

  constructor() {
    super();
    SilentAudio.made.push(this);
  }
  async play() {
    this.paused = false;
    this.dispatchEvent(new Event('play'));
  }
  pause() {
    this.paused = true;
    this.dispatchEvent(new Event('pause'));
  }
  breakOff() {
    // `paused` stays as it was, as with sound that breaks off: the player has to learn from the
    // error that nothing plays.
    this.error = {};
    this.dispatchEvent(new Event('error'));
  }
}

function start() {
  vi.stubGlobal('Audio', SilentAudio);
  // One promise serves every fetch, so once it is answered, a second fetch gets the same address
  // without another answer.
  const address = later<string>();
  const fetchAddress = vi.fn(() => address.promise);
  const player = createPlayer({ address: fetchAddress, speed: createStore<Speed>(1), report: () => {} });
  return { player, address, fetchAddress };
}

beforeEach(() => {
  SilentAudio.made = [];
});

test('whatever is sought while the recording is being fetched, it begins at the newest place', async () => {
  const { player, address, fetchAddress } = start();
  player.playFrom(5000);
  player.playFrom(9000);
  player.toggle();
  // Counts from the newest place, 9000 + 3000 = 12000 ms, which the element gets as 12 seconds.
  // The toggle before it does nothing while the recording is loading.
  player.seekBy(3000);
  address.answer('noriva-file://cache/1');
  await settle();
  const [audio] = SilentAudio.made;
  expect(fetchAddress).toHaveBeenCalledOnce();
  expect([audio?.currentTime, audio?.paused]).toEqual([12, false]);
  player.playFrom(2000);
  expect([audio?.currentTime, audio?.paused]).toEqual([2, false]);
  player.toggle();
  expect([audio?.paused, player.state.get().playing]).toEqual([true, false]);
});

test('a recording that breaks off says so, and is fetched anew where it stood', async () => {
  const { player, address, fetchAddress } = start();
  player.playFrom(5000);
  address.answer('noriva-file://cache/1');
  await settle();
  const [audio] = SilentAudio.made;
  audio?.breakOff();
  expect(player.state.get()).toMatchObject({ playing: false, failed: true });
  // The element isn't paused, yet this plays: with an error on it, it no longer counts as fetched.
  // The position still holds 5000, so the same element is set to 5 seconds again.
  player.toggle();
  await settle();
  expect(fetchAddress).toHaveBeenCalledTimes(2);
  expect(audio?.currentTime).toBe(5);
});
