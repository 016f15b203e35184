import { expect, test } from 'vitest';
import type { Feed } from './devices.ts';
import { SILENT_PEAK } from './mic-watch.ts';
import { watchSources } from './source-watch.ts';

function createFeed() {
  let listener = () => {};
  const feed = {
    live: true,
    isLive: () => feed.live,
    onEnded(next: () => void) {
      listener = next;
    },
    connect() {},
    close() {
      feed.live = false;
    },
    end() {
      feed.close();
      listener();
    },
  };
  return feed;
}

function record(loopback?: Feed) {
  const told: string[] = [];
  const first = createFeed();
  let second = 0;
  const room = { microphones: [first], isPluggedIn: true, peak: SILENT_PEAK, helperRuns: true };
  const watch = watchSources({
    microphone: { feed: first, deviceId: null },
    wanted: null,
    loopback,
    connect() {},
    devices: {
      async openMicrophone(deviceId) {
        if (!room.isPluggedIn) return 'missing';
        const feed = createFeed();
        room.microphones.push(feed);
        return { feed, deviceId };
      },
      systemStream: async () => createFeed(),
    },
    reports: {
      event: (...event) => told.push(`${second} ${event.join(' ')}`),
      microphone: (deviceId) => second > 0 && told.push(`${second} opened ${deviceId}`),
      log() {},
    },
    now: () => second * 1_000,
  });

  /** What is being opened is open before the next second. */
  async function until(last: number): Promise<void> {
    while (second < last) {
      await new Promise((resolve) => setTimeout(resolve));
      second += 1;
      watch.checkSources();
      watch.microphoneBlock(room.peak, second);
      if (!loopback && room.helperRuns) watch.helperFrameCame();
    }
  }
  return { told, room, watch, until };
}

test.each<[string, (recording: ReturnType<typeof record>) => Promise<void>, string[]]>([
  ['the faintest sound is no trouble', ({ until }) => until(20), []],
  [
    'zeros bring one new microphone, then a warning, and sound ends it',
    async ({ room, until }) => {
      room.peak = 0;
      await until(50);
      room.peak = 0.1;
      await until(53);
    },
    [
      '17 opened null',
      '18 microphoneRebuilt silent',
      '33 microphoneUnavailable silent',
      '52 microphoneRebuilt restored',
    ],
  ],
  [
    'a microphone that ends is replaced',
    async ({ room, until }) => {
      room.microphones[0]?.end();
      await until(9);
    },
    ['1 opened null', '2 microphoneRebuilt ended'],
  ],
  [
    'one that is gone is taken up again when it is plugged in',
    async ({ room, watch, until }) => {
      Object.assign(room, { isPluggedIn: false, peak: 0 });
      room.microphones[0]?.end();
      await until(30);
      room.isPluggedIn = true;
      watch.devicesChanged();
      await until(33);
    },
    ['1 microphoneUnavailable deviceLost', '30 opened null', '31 microphoneRebuilt restored'],
  ],
  [
    'of two quick choices the later one records, and one that fails changes nothing',
    async ({ room, watch, until }) => {
      for (const id of ['first', 'second']) watch.chooseMicrophone(id);
      await until(3);
      room.isPluggedIn = false;
      watch.chooseMicrophone('third');
      await until(9);
      expect(room.microphones.map(({ live }) => live)).toEqual([false, false, true]);
    },
    ['1 opened second'],
  ],
  [
    "the computer's sound is missed, but not in a pause or right after it",
    async ({ room, watch, until }) => {
      room.helperRuns = false;
      watch.pause();
      await until(10);
      watch.resume();
      await until(20);
      room.helperRuns = true;
      await until(23);
    },
    ['13 systemAudioUnavailable sourceInterrupted', '22 systemAudioRebuilt restored'],
  ],
])('%s', async (_name, story, told) => {
  const recording = record();
  await recording.until(1);
  await story(recording);
  expect(recording.told).toEqual(told);
});

test('a loopback that ends is reported, and restarted when the recorder asks', async () => {
  const loopback = createFeed();
  const { told, watch, until } = record(loopback);
  await until(1);
  loopback.end();
  await until(5);
  watch.devicesChanged();
  await watch.restartLoopback();
  await until(7);
  expect(told).toEqual([
    '1 loopbackEnded deviceLost',
    '4 systemAudioUnavailable sourceInterrupted',
    '5 loopbackEnded deviceChanged',
    '6 systemAudioRebuilt restored',
  ]);
});
