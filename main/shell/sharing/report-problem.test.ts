import { expect, test, vi } from 'vitest';
import { createHandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import {
  createReportProblem,
  jpegBytes,
  type PagePicture,
  type ReportProblemDeps,
} from './report-problem.ts';
import { createFeedbackSender, type Feedback } from './send-feedback.ts';

const JPEG = Buffer.from([0xff, 0xd8, 0xff, 0xe0, 1, 2, 3]);
const addressOf = (bytes: Buffer, type = 'jpeg') => `data:image/${type};base64,${bytes.toString('base64')}`;

function pictureOf(width: number): PagePicture {
  return {
    isEmpty: () => width === 0,
    getSize: () => ({ width }),
    resize: (size) => pictureOf(size.width),
    toJPEG: (quality) => Buffer.from(`${width} pixels at ${quality}`),
  };
}

interface Opened extends Pick<ReportProblemDeps, 'schedule'> {
  picture?: () => PagePicture | Promise<PagePicture>;
  errors?: string;
}

function open({ picture, errors = '', schedule }: Opened = {}) {
  const sent: Feedback[] = [];
  const report = createReportProblem({
    capturePage: async () => picture?.(),
    sendFeedback: async (feedback) => void sent.push(feedback),
    version: '1.4.0',
    system: 'macOS 26.0',
    recentErrors: () => errors,
    schedule,
  });
  return { ...report, sent };
}

test.each([
  [3200, '1600 pixels at 80'],
  [1200, '1200 pixels at 80'],
])('a window of %d pixels is sent as %s', async (width, shown) => {
  const { capture } = open({ picture: () => pictureOf(width) });
  expect(await capture(1)).toBe(addressOf(Buffer.from(shown)));
});

test('a report needs no picture', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const failing = open({
    picture() {
      throw new Error('The page is gone.');
    },
  });
  expect(await open().capture(1)).toBeNull();
  expect(await open({ picture: () => pictureOf(0) }).capture(1)).toBeNull();
  expect(await failing.capture(1)).toBeNull();
  expect(warn.mock.calls).toEqual([['[report-problem] no screenshot:', 'The page is gone.']]);

  const { send, sent } = open();
  await send({ message: ' With Bearer abc.def in /home/mika ', screenshot: null });
  expect(sent).toEqual([
    {
      message: 'With <secret> in /home/mika',
      tags: { version: '1.4.0', system: 'macOS 26.0' },
      attachments: [
        { filename: 'recent-errors.txt', data: '(no recent warnings or errors)', contentType: 'text/plain' },
      ],
    },
  ]);
});

test('a window that never answers has no picture, and keeps nobody waiting', async () => {
  const { schedule, pass } = createHandClock();
  const { capture } = open({ picture: () => new Promise<never>(() => {}), schedule });
  const captured = capture(1);
  pass(2000);
  expect(await captured).toBeNull();
});

test('what goes out as a picture is one', async () => {
  const { send, sent } = open({ errors: 'a warning' });
  await send({ message: 'It broke.', screenshot: addressOf(JPEG) });
  expect(sent[0]?.attachments).toMatchObject([{ data: JPEG }, { data: 'a warning' }]);
  const others = [addressOf(JPEG, 'png'), addressOf(Buffer.from('GIF89a')), addressOf(Buffer.alloc(0)), ''];
  const tooLong = addressOf(Buffer.concat([JPEG, Buffer.alloc(6_000_000)]));
  for (const other of [...others, tooLong]) expect(() => jpegBytes(other)).toThrow('Invalid screenshot.');
});

test('a build that knows nobody to send to says so', async () => {
  const send = createFeedbackSender({ endpoint: 'https://reports.example', fetch });
  const feedback = { message: 'It broke.', tags: { version: '1', system: '' }, attachments: [] };
  await expect(send(feedback)).rejects.toThrow('This build has no Sentry DSN.');
});
