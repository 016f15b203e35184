import { expect, test } from 'vitest';
import { createDeviceWording } from '../../../catalogs/device-wording.ts';
import { busyReasons, type WorkUnderWay, workOn } from './busy-reasons.ts';

const IDLE: WorkUnderWay = {
  meeting: { enabled: true, active: null },
  conversations: [],
  turnsRunning: 0,
  unsent: { events: 0, audio: 0 },
};
const meeting: WorkUnderWay['meeting'] = {
  enabled: true,
  active: { appName: 'Zoom', startedAt: '2026-10-05T09:00:00.000Z', paused: false },
};
const conversation = (title: string, running: boolean, stopUnconfirmed = false) => ({
  sessionId: title,
  provider: 'acp:quill' as const,
  title,
  running,
  stopUnconfirmed,
  needsYou: 0 as const,
});

test.each<[Partial<WorkUnderWay>, string[]]>([
  [{}, []],
  [
    { meeting, turnsRunning: 1, unsent: { events: 3, audio: 1 } },
    [
      'Taking notes in Zoom',
      'An agent is still working on this computer',
      'Meeting notes are still being saved',
      'Agent updates are still being sent',
    ],
  ],
  [
    { turnsRunning: 2, conversations: [conversation('A', false, true), conversation('B', true, true)] },
    ["Quill hasn't confirmed it stopped A", 'Quill is working on B'],
  ],
])('%o would be interrupted as %o', (work, reasons) => {
  const wording = createDeviceWording({ windows: true, language: () => 'en-US' });
  expect(busyReasons({ ...IDLE, ...work }, wording)).toEqual(reasons);
});

test('what runs on another computer holds up nothing here', () => {
  const wording = createDeviceWording({ windows: false, language: () => 'en-US' });
  const conversations = ['here', 'there'].map((deviceId) => ({ ...conversation(deviceId, true), deviceId }));
  const reasonsOn = (deviceId?: string) => busyReasons(workOn(deviceId, { ...IDLE, conversations }), wording);
  expect([reasonsOn('here'), reasonsOn(undefined)]).toEqual([['Quill is working on here'], []]);
});

test('a dictation counts until its text is in place', () => {
  const wording = createDeviceWording({ windows: true, language: () => 'en-US' });
  const phases = ['idle', 'listening', 'finishing', 'pasting', 'cancelled'] as const;
  expect(phases.filter((phase) => busyReasons(IDLE, wording, phase).length > 0)).toEqual([
    'listening',
    'finishing',
    'pasting',
  ]);
});
