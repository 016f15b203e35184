import { resolve } from 'node:path';
import { expect, test } from 'vitest';
import { parseHelperMessage } from './helper-messages.ts';

const ask = { type: 'ask', meetingId: 'm', requestId: 'r' };
const onDisk = { kind: 'path', path: resolve('agenda.pdf') };
const pcm = { type: 'pcm', meetingId: 'm', source: 'mic', t: 0, data: '' };
const zoom = { bundleId: 'zoom', name: 'Zoom', path: null, kind: 'native', group: 'meeting', setting: 'ask' };
const headset = { uid: 'h', name: 'Headset', transport: 'usb' };

test.each([
  [null],
  [['ready']],
  [{ type: 'constructor' }],
  [{ ...pcm, source: 'speaker' }],
  [{ ...pcm, t: '0' }],
  [{ type: 'meeting', meetingId: 7 }],
  [{ type: 'devices', microphone: null, meetingAudio: 'none' }],
  [{ type: 'appSetting', bundleId: 'zoom', setting: 'sometimes' }],
  [{ type: 'notesEdit', meetingId: 'm', baseRev: '1', text: '' }],
  [{ type: 'useAfterMeeting', meetingId: 'm' }],
  [{ ...ask, question: '  ' }],
  [{ ...ask, question: 'Why?', files: [onDisk, { kind: 'path', path: 'agenda.pdf' }] }],
  [{ ...ask, question: 'Why?', files: Array(11).fill(onDisk) }],
  [
    {
      ...ask,
      question: 'Why?',
      files: [{ kind: 'pasted', name: 'a.png', mime: 'image/png', bytes: 'AA==' }],
    },
  ],
])('passes over %j', (message) => {
  expect(parseHelperMessage(message)).toBeUndefined();
});

test.each([
  [{ type: 'ready', capabilities: ['ring', 2] }, { capabilities: ['ring'] }],
  [{ type: 'status', active: { startedAt: 'now' } }, { active: null }],
  [
    { type: 'meeting', meetingId: 'm', audio: { file: 'a.mp4' }, events: 3 },
    { meetingId: 'm', startedAt: '', appName: null, audio: null, events: [] },
  ],
  [{ type: 'apps', apps: [zoom, { ...zoom, kind: 'other' }, null] }, { apps: [zoom] }],
  [{ type: 'inputs', inputs: [{ uid: 1 }, headset] }, { inputs: [headset] }],
  [{ type: 'permissionNeeded', bundleId: 4 }, { bundleId: null }],
  [{ type: 'openNoriva', tab: 'ask' }, {}],
  [
    { ...ask, question: ' ', files: [onDisk] },
    { ...ask, question: '', files: [onDisk] },
  ],
])('keeps what is sound of %j', (message, kept) => {
  expect(parseHelperMessage(message)).toEqual({ type: message.type, ...kept });
});
