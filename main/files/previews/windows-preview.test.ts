import { setImmediate as settled } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { createHandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { parsedRecord, type StoredRecord } from '../../base/values/stored-values.ts';
import { previewPath, type SystemViewers, sharePath } from './system-viewers.ts';
import { createWindowsPreview } from './windows-preview.ts';

/** On Windows, with a preview program that says only what the test tells it to. */
function previewing() {
  const clock = createHandClock();
  const asked: StoredRecord[] = [];
  const happened: string[] = [];
  const program = { say: (_line: string) => {}, end: () => {} };
  const preview = createWindowsPreview({
    schedule: clock.schedule,
    log: (line) => happened.push(line),
    spawn() {
      happened.push('started');
      return {
        write: (line) => asked.push(parsedRecord(line)),
        onLine: (say) => Object.assign(program, { say }),
        onEnd: (end) => Object.assign(program, { end }),
        kill: () => happened.push('killed'),
      };
    },
  });
  const viewers: SystemViewers = {
    platform: 'win32',
    windowsPreview: preview,
    window: () => ({ previewFile() {}, getNativeWindowHandle: () => Buffer.from([1, 0, 0, 0, 1, 0, 0, 0]) }),
    async openPath(path) {
      happened.push(`opened ${path}`);
      return '';
    },
    shareFile() {},
  };
  async function say(message: object): Promise<void> {
    await settled();
    program.say(JSON.stringify(message));
    await settled();
  }
  async function reply(answer: object): Promise<void> {
    await settled();
    await say({ requestId: asked.at(-1)?.requestId, ...answer });
  }
  return { clock, asked, happened, program, preview, viewers, say, reply };
}

test('an answer about a type is remembered, and silence is not', async () => {
  const { clock, asked, happened, program, preview, reply } = previewing();
  expect([await preview.canPreview('.a b'), await preview.canPreview(`.${'a'.repeat(33)}`)]).toEqual([
    false,
    false,
  ]);
  const unanswered = preview.canPreview('.PDF');
  clock.pass(3000);
  expect(await unanswered).toBe(false);
  const answered = preview.canPreview('.PDF');
  program.say('Oops');
  await reply({ ok: true });
  expect([await answered, await preview.canPreview('.pdf')]).toEqual([true, true]);
  expect(asked).toEqual(
    ['1', '2'].map((requestId) => ({ type: 'canPreview', extension: '.pdf', requestId })),
  );
  expect(happened).toEqual(['started', '[preview] the helper wrote a line that is not JSON']);
});

type Previewing = ReturnType<typeof previewing>;

test.each([
  ['shows it', ({ reply }: Previewing) => reply({ ok: true }), []],
  [
    'has no previewer',
    ({ reply }: Previewing) => reply({ ok: false, reason: 'no_handler' }),
    ['opened /a/x.pdf'],
  ],
  ['is silent', ({ clock }: Previewing) => clock.pass(20_000), ['killed', 'opened /a/x.pdf']],
  ['ends', ({ program }: Previewing) => program.end(), ['killed', 'opened /a/x.pdf']],
])('when the program %s', async (_what, behave, outcome) => {
  const setting = previewing();
  const shown = previewPath(setting.viewers, '/a/x.pdf', 'X.pdf');
  await setting.reply({ ok: true });
  expect(setting.asked.at(-1)).toMatchObject({
    type: 'show',
    path: '/a/x.pdf',
    title: 'X.pdf',
    owner: '4294967297',
  });
  await behave(setting);
  await shown;
  expect(setting.happened).toEqual(['started', ...outcome]);
});

test('a second preview closes the first, which opens nowhere else; a held file is let go of', async () => {
  const { clock, asked, happened, preview, viewers, say, reply } = previewing();
  const first = previewPath(viewers, '/a/x.pdf', 'x.pdf');
  await reply({ ok: true });
  const second = previewPath(viewers, '/b/y.pdf', 'y.pdf');
  await reply({ ok: true });
  await say({ type: 'closed' });
  await reply({ ok: true });
  await Promise.all([first, second, preview.release('/a')]);
  expect(asked.map(({ type, path }) => path ?? type)).toEqual([
    'canPreview',
    '/a/x.pdf',
    'close',
    '/b/y.pdf',
  ]);

  const released = preview.release('/b');
  clock.pass(3000);
  await released;
  void preview.canPreview('.txt');
  expect(happened).toEqual(['started', 'killed', 'started']);
});

test('sharing waits for the start of the program, and then as long again for the sheet', async () => {
  const { clock, happened, viewers, say } = previewing();
  const shared = sharePath(viewers, '/a/x.pdf');
  clock.pass(19_999);
  await say({ type: 'ready' });
  clock.pass(19_999);
  expect(happened).toEqual(['started']);
  clock.pass(1);
  expect([await shared, happened]).toEqual([false, ['started', 'killed']]);
  expect(await sharePath({ ...viewers, window: () => undefined }, '/a/x.pdf')).toBe(false);
});
