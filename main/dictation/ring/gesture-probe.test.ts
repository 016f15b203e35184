/*
 * Plays a fixed story of helper events to a gesture probe, then compares the commands it sends and
 * the event names it logs. The ring's settings are one shared object, and a later listener writes
 * the generation into it before the probe looks. One test runs the story as it stands; the other
 * overrides a dependency at a time and expects silence.
 */
import { expect, test } from 'vitest';
import { createDictationEvents, type DictationCommand, type DictationEvent } from '../helper-events.ts';
import type { RingSettings } from '../ring-settings.ts';
import { createRingGestureProbe, type GestureProbeDeps } from './gesture-probe.ts';

const mac = 'C4:7E:12:9A:03:5F';
const configurationId = 'probe:1';

async function probe(overrides: Partial<GestureProbeDeps> = {}) {
  const events = createDictationEvents();
  const sent: DictationCommand[] = [];
  const logged: string[] = [];
  // There is no generation until the first ringStatus. As no devices were scanned, the probe can
  // learn the address only from previousDevice.
  const ring: RingSettings = {
    ...{ supported: true, enabled: true, deviceId: 'ring', status: 'ready', scanSequence: 0, attempts: 1 },
    devices: [],
    previousDevice: { id: 'ring', name: '', mac },
  };
  createRingGestureProbe({
    ...{ environment: 'dev', platform: 'darwin', mac, events, now: () => 0, uuid: () => '1' },
    ring: () => ring,
    idle: () => true,
    send: (command) => sent.push(command) > 0,
    log: (line) => logged.push(JSON.parse(line).event),
    ...overrides,
  });
  // A listener that comes later, as the ring's connection does.
  events.subscribe((event) => {
    if (event.type === 'ringStatus') ring.generation = event.generation;
  });

  const generation = 'g1';
  const gesture = { type: 'ringGesture', generation, gesture: 2, stream: '0', configurationId } as const;
  const applied = { type: 'ringGestureConfig', generation, state: 'applied', configurationId } as const;
  // The first echo carries [1, 2, 3, 3], so the gesture after it goes unlogged; the second echo
  // matches, and its gesture is a report. Under g2 the probe retires and does not ask again.
  const story: DictationEvent[] = [
    { type: 'helper', state: 'ready', capabilities: ['ringGesturesV2'] },
    { type: 'ringStatus', generation, state: 'ready' },
    { ...applied, state: 'applying' },
    { ...applied, appliedConfigurationId: configurationId, map: [1, 2, 3, 3] },
    gesture,
    { ...applied, appliedConfigurationId: configurationId, map: [3, 1, 3, 2] },
    gesture,
    { type: 'ringStatus', generation: 'g2', state: 'ready' },
  ];
  for (const event of story) {
    events.emit(event);
    // The probe handles each event in a microtask, which must run before the next event changes
    // the ring.
    await Promise.resolve();
  }
  return { sent, logged };
}

test('asks once, and logs gestures only under the map that the ring confirmed', async () => {
  expect(await probe()).toEqual({
    sent: [{ type: 'ring', action: 'gestures', generation: 'g1', configurationId, map: [3, 1, 3, 2] }],
    logged: ['requested', 'applying', 'invalid_echo', 'applied', 'report', 'retired'],
  });
});

// The lowercase address counts as another ring, since addresses are compared exactly.
test.each<Partial<GestureProbeDeps>>([
  { environment: 'prod' },
  { platform: 'win32' },
  { mac: mac.toLowerCase() },
  { mac: 'AA:7E:12:9A:03:5F' },
  { idle: () => false },
])('leaves the ring alone with %o', async (overrides) => {
  expect(await probe(overrides)).toEqual({ sent: [], logged: [] });
});
