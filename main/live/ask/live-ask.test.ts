import { setImmediate as settled } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { ChatError } from '../../chat/chat-error.ts';
import { MEETING } from '../live.fixture.ts';
import { clockAt } from '../notes-merge.ts';
import { scriptedMeeting } from '../scripted-meeting.fixture.ts';
import type { LiveAskAnswer } from './ask-answer.ts';
import { createLiveAsk, type LiveAskDeps } from './live-ask.ts';

async function asking(overrides: Partial<LiveAskDeps> = {}) {
  const { meetings, clock } = await scriptedMeeting();
  const answers: LiveAskAnswer[] = [];
  const told: string[] = [];
  const chats: { id: string; askSessionIds: string[] }[] = [];
  let tasks = 0;
  const liveAsk = createLiveAsk({
    live: meetings.current,
    quoteToNotes: meetings.quoteToNotes,
    chats: async () => [...chats],
    async send(sessionId, message) {
      told.push(`to ${sessionId}: ${message}`);
      await settled();
      chats[0] = { id: 'topic', askSessionIds: ['S1'] };
      return { taskId: `t${++tasks}`, sessionId: 'topic' };
    },
    async attach() {
      told.push('upload');
      return { ids: ['f1'], sessionId: 'reserved' };
    },
    retry: async () => false,
    answer: (answer) => answers.push(answer),
    added: (_meeting, _request, ok) => told.push(`added ${ok}`),
    sent: () => told.push('sent'),
    titleOf: async ({ kind }) => (kind === 'session' ? 'Kick-off' : Promise.reject(new Error())),
    open: ({ topic }) => told.push(`open ${topic}`),
    now: clock.now,
    ...overrides,
  });
  const shown = () => answers.map(({ status, text, error }) => `${status} ${error ?? text}`.trim());
  const sent = (count = 1) => expect.poll(() => told.filter((each) => each === 'sent').length).toBe(count);
  return { meetings, clock, liveAsk, told, shown, sent };
}

test('a question is answered in the panel, and the answer added to the notes', async () => {
  const { meetings, clock, liveAsk, told, shown, sent } = await asking();
  liveAsk.ask('m1', 'r1', 'What did I miss?');
  meetings.uploaded('m1', 's1');
  liveAsk.ask('m1', 'r1', 'What did I miss?');
  liveAsk.ask('m1', 'r1', 'What did I miss?');
  await sent();
  liveAsk.update({ taskId: 't1', status: 'running', text: 'See @[session:s0]' });
  await liveAsk.addToNotes('m1', 'r1');
  clock.pass(300_000);
  liveAsk.update({ taskId: 't1', status: 'completed', text: 'See @[session:s0]\n\nand @[todo:x]' });
  liveAsk.update({ taskId: 't1', status: 'failed', text: '' });
  clock.pass(300_000);
  await liveAsk.addToNotes('m1', 'r1');
  await liveAsk.open('m1');
  await settled();

  expect(shown()).toEqual([
    'failed There is no transcript to ask about yet',
    'thinking',
    'streaming See Kick-off',
    'done See Kick-off\n\nand From To Do',
  ]);
  expect(told).toEqual([
    'to undefined: @[session:s1] What did I miss?',
    'sent',
    'added false',
    'added true',
    'open topic',
  ]);
  const time = clockAt(MEETING.startedAt, 300_000, 'en-US');
  expect(meetings.current()?.notes).toBe(`> See Kick-off\n>\n> and From To Do\n> Noriva · ${time}\n`);
});

test('a second question waits for the first, and goes into its chat', async () => {
  const { meetings, liveAsk, told, sent } = await asking();
  meetings.uploaded('m1', 's1');
  liveAsk.ask('m1', 'r1', 'One');
  liveAsk.ask('m1', 'r2', 'Two');
  await sent(2);
  expect(told).toEqual(['to undefined: @[session:s1] One', 'sent', 'to topic: @[session:s1] Two', 'sent']);
});

test('a chat that isn’t known yet to be about the meeting takes the next question too, while it is there', async () => {
  const chats: { id: string; askSessionIds: string[] }[] = [];
  const { meetings, liveAsk, told, sent } = await asking({ chats: async () => [...chats] });
  meetings.uploaded('m1', 's1');
  liveAsk.ask('m1', 'r1', 'One');
  await sent();
  chats.push({ id: 'another', askSessionIds: [] }, { id: 'topic', askSessionIds: [] });
  liveAsk.ask('m1', 'r2', 'Two');
  await sent(2);
  await liveAsk.open('m1');
  chats.pop();
  liveAsk.ask('m1', 'r3', 'Three');
  await sent(3);
  expect(told.filter((each) => each !== 'sent')).toEqual([
    'to undefined: @[session:s1] One',
    'to topic: @[session:s1] Two',
    'open topic',
    'to undefined: @[session:s1] Three',
  ]);
});

test('a picture that is asked about before there is a session goes with the next try', async () => {
  const { meetings, liveAsk, told, sent } = await asking();
  liveAsk.ask('m1', 'r1', '', [{ kind: 'path', path: '/shot.png' }]);
  meetings.uploaded('m1', 's1');
  // The panel has given its files away, and shows their names.
  liveAsk.ask('m1', 'r1', 'shot.png');
  await sent();
  expect(told).toEqual(['upload', 'to reserved: @[session:s1] @[file:f1] ', 'sent']);
});

test('another try sends again without a second upload, and a sign-out ends it', async () => {
  const { meetings, liveAsk, told, shown, sent } = await asking();
  meetings.uploaded('m1', 's1');
  liveAsk.ask('m1', 'r1', '', [{ kind: 'path', path: '/shot.png' }]);
  await sent();
  liveAsk.update({ taskId: 't1', status: 'aborted', text: '' });
  liveAsk.ask('m1', 'r1', '');
  await sent(2);
  liveAsk.reset();
  liveAsk.update({ taskId: 't2', status: 'completed', text: 'Late' });
  await settled();
  const message = 'to reserved: @[session:s1] @[file:f1] ';
  expect(told).toEqual(['upload', message, 'sent', message, 'sent']);
  expect(shown()).toEqual([
    'thinking',
    'failed Noriva could not finish this reply. Try again.',
    'thinking',
    'failed You signed out.',
  ]);
});

test.each([
  [new ChatError('Too long.'), 'Too long.'],
  [new Error('ENOENT /Users/mika'), 'Noriva could not finish this reply. Try again.'],
])('a send that fails with %s', async (failure, error) => {
  const { meetings, liveAsk, shown } = await asking({ send: () => Promise.reject(failure) });
  meetings.uploaded('m1', 's1');
  liveAsk.ask('m1', 'r1', 'Why?');
  await expect.poll(shown).toEqual(['thinking', `failed ${error}`]);
});
