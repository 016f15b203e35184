import { expect, test } from 'vitest';
import { createDictationEvents, type DictationEvent, parseDictationEvent } from './helper-events.ts';

const generation = 'g';
const frame = { type: 'dictationAudio', id: 'a', seq: 0, data: 'AQI=', level: 0.5 };
const focus = { type: 'focus', requestId: 'r', app: null, editable: true, secure: false, secureInput: false };
const paste = { type: 'pasteResult', requestId: 'r', ok: true, restored: false };
const capture = { type: 'dictationCapture', id: 'a', state: 'failed' };
const permissions = {
  type: 'permissions',
  microphone: 'granted',
  accessibility: 'denied',
  inputMonitoring: 'notDetermined',
};
const press = {
  type: 'ringPress',
  generation,
  phase: 2,
  pressId: '18446744073709551615',
  sequence: 1,
  stream: '4',
};
const config = { type: 'ringGestureConfig', generation, state: 'applied', map: [3, 1, 3, 2] };
const ended = { type: 'ringEnded', generation, captureId: 'c', integrity: 'failed' };
const device = { id: 'd', name: '', rssi: -40 };
const found = (...devices: object[]) => ({ type: 'ringDevices', devices });

test.each<[object, object]>([
  [frame, { ...frame, data: Buffer.from([1, 2]) }],
  [
    { ...focus, app: { bundleId: 'b', name: 'n', pid: 1 } },
    { ...focus, app: { bundleId: 'b', name: 'n' } },
  ],
  [{ ...paste, reason: 'secure' }, paste],
  [
    { ...paste, ok: false, reason: 'odd' },
    { ...paste, ok: false, reason: 'failed' },
  ],
  [{ ...capture, error: 'odd', firstFrameMs: '3' }, capture],
  [{ ...permissions, camera: 'denied' }, permissions],
  [
    { type: 'stageManager', strip: null },
    { type: 'stageManager', strip: null },
  ],
  [press, press],
  [config, config],
  [{ ...ended, id: '', error: 5 }, ended],
  [
    { type: 'ringStatus', generation, state: 'ready', reason: '' },
    { type: 'ringStatus', generation, state: 'ready' },
  ],
  [
    found({ ...device, mac: 'c4:7e:12:9a:03:5f' }, { ...device, mac: 'c47e' }),
    found({ ...device, mac: 'C4:7E:12:9A:03:5F' }, device),
  ],
])('%j keeps what is valid', (message, event) => {
  expect(parseDictationEvent(message)).toStrictEqual(event);
});

test.each<unknown>([
  null,
  'dictationKey',
  { type: 'helper', state: 'exited' },
  { type: 'dictationKey', action: 'toggle' },
  { ...frame, seq: 1.5 },
  { ...frame, seq: -1 },
  { ...frame, level: null },
  { ...focus, app: undefined },
  { ...focus, app: { bundleId: 'b', name: 1 } },
  { ...capture, state: 'paused' },
  { ...permissions, microphone: 'restricted' },
  { type: 'stageManager' },
  { type: 'returnGuard', requestId: '', state: 'armed' },
  { ...press, phase: '2' },
  { ...press, phase: 1 },
  { ...press, stream: '0' },
  { ...press, pressId: '18446744073709551616' },
  { ...press, pressId: '07' },
  { ...press, sequence: 2 ** 32 },
  { ...press, generation: '' },
  { ...config, map: [1, 1, 3, 3] },
  { ...ended, integrity: 'verified' },
  { type: 'ringInfo', generation, battery: 50.5 },
  { type: 'ringInfo', generation, firmware: 'v'.repeat(65) },
  { type: 'ringStatus', generation, state: 'paused' },
  found(device, { id: 'e', name: '' }),
  found(...Array(257).fill(device)),
])('message %# is passed over', (message) => {
  expect(parseDictationEvent(message)).toBeUndefined();
});

test('a late listener learns how the helper stands, and nothing else that was said', () => {
  const events = createDictationEvents();
  const heard: DictationEvent[] = [];
  events.emit({ type: 'helper', state: 'ready' });
  events.emit({ type: 'helper', state: 'exited' });
  events.emit({ type: 'stageManager', strip: 'left' });
  events.subscribe((event) => heard.push(event))();
  events.emit({ type: 'helper', state: 'ready' });
  expect(heard).toEqual([{ type: 'helper', state: 'exited' }]);
});
