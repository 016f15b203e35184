import { EventEmitter } from 'node:events';
import { PassThrough } from 'node:stream';
import { expect, test } from 'vitest';
import { createHandClock } from '../../../base/fixtures/hand-clock.fixture.ts';
import { MIC_SESSIONS_SCRIPT } from './mic-sessions-script.ts';
import { createMicUsageReader, parseMicSessions } from './mic-usage.ts';

test.each([
  ['not JSON', undefined],
  ['{"apps":[]}', undefined],
  ['{"apps":[],"captureEndpoints":[""]}', undefined],
  ['{"apps":[{"input":true}],"captureEndpoints":[]}', []],
  [
    '{"apps":[{"path":"a","name":"","input":"true","window":[0,0,0,10]},{"path":"b","window":[1.5,0,9,9]}],"captureEndpoints":[]}',
    [
      { id: 'a', input: false, output: false },
      { id: 'b', input: false, output: false },
    ],
  ],
  [
    '{"apps":[{"path":"a","name":"\\u6703","input":true,"output":true,"inputEndpoints":["m"],"window":[-8,2,3,4]}],"captureEndpoints":["m"]}',
    [
      {
        id: 'a',
        name: '會',
        input: true,
        output: true,
        inputEndpoints: ['m'],
        window: { x: -8, y: 2, width: 3, height: 4 },
      },
    ],
  ],
])('the line %s', (line, apps) => {
  expect(parseMicSessions(line)?.apps).toStrictEqual(apps);
});

test('a scanner that falls silent or ends is replaced, and its last list holds for a while', () => {
  const clock = createHandClock();
  const createScanner = () => {
    const scanner = Object.assign(new EventEmitter(), {
      stdout: new PassThrough(),
      killed: false,
      kill: () => Object.assign(scanner, { killed: true }),
    });
    return scanner;
  };
  const scanners = [createScanner(), createScanner(), createScanner()];
  const unused = [...scanners];
  const reader = createMicUsageReader(() => unused.shift() ?? expect.unreachable(), clock.now);
  const print = (scanner: number, text: string) => scanners[scanner]?.stdout.emit('data', Buffer.from(text));

  expect(reader.read()).toEqual({ apps: [] });
  print(0, '{"apps":[],"capture');
  print(0, 'Endpoints":["first"]}\r\nnonsense\n');
  clock.pass(44_999);
  expect([reader.read().captureEndpoints, unused.length]).toEqual([['first'], 2]);

  clock.pass(1);
  reader.read();
  print(0, '{"apps":[],"captureEndpoints":["late"]}\n');
  expect([reader.read().captureEndpoints, unused.length, scanners[0]?.killed]).toEqual([['first'], 1, true]);

  scanners[1]?.emit('exit');
  clock.pass(45_000);
  expect([reader.read(), unused.length]).toEqual([{ apps: [] }, 0]);
  reader.close();
  expect(scanners.map(({ killed }) => killed)).toEqual([true, false, true]);
});

test('the script fits on a command line of Windows', () => {
  expect(Buffer.from(MIC_SESSIONS_SCRIPT, 'utf16le').toString('base64').length).toBeLessThan(32_000);
});
