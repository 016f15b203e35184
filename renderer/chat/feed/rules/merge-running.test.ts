import { expect, test } from 'vitest';
import { type ReplyStep, steeredStep, steerStepId } from '../../../../main/conversation/steps/reply-step.ts';
import type { TranscriptTurn } from '../../../../main/library/transcript/transcript-turn.ts';
import type { PendingChatTurn } from '../../state/chat-turns.ts';
import { mergeRunning, runningAsDrawn } from './merge-running.ts';
import { restAfterRead } from './read-remainder.ts';

const steer = (id: string, replyAt?: number): ReplyStep => ({
  ...steeredStep({ id, text: id, pending: false }),
  replyAt,
});
const work = (id: string, status: ReplyStep['status']): ReplyStep => ({
  id,
  title: id,
  kind: 'other',
  status,
});
const asked: TranscriptTurn = { author: 'user', text: 'Well?' };

function live(text: string, more: Partial<PendingChatTurn> = {}): PendingChatTurn {
  return { key: '1', taskId: 'run', message: 'Well?', status: 'running', startedAt: '', text, ...more };
}

test.each([
  ['goes on after the stored words', ['One two'], 'One two three \n', ' three'],
  ['may differ from them in white space', ['One ', '\ntwo'], 'One\u00a0two\n\nthree', '\n\nthree'],
  ['may begin inside a word', ['O ne tw'], 'One two', 'o'],
  ['is empty where one letter differs', ['One too'], 'One two three', ''],
  ['is empty while the stream is behind', ['One two'], 'One', ''],
  ['is everything after rows without words', [' '], 'One ', 'One'],
])('the rest %s', (_, stored, text, rest) => {
  const rows = stored.map((words) => ({ text: words }));
  expect(restAfterRead({ text }, rows).text).toBe(rest);
});

test('a steered message is placed in the rest, unless a row holds it', () => {
  const rows = [{ text: 'One', steps: [steer('held', 1), steer('closing', 3)] }];
  const steps = [steer('held', 1), steer('early', 2), steer('late', 7)];
  const { steers, trailing } = restAfterRead({ text: 'One two three', steps }, rows);
  expect(Object.fromEntries(steers)).toEqual({ closing: 0, early: 0, late: 4 });
  expect([...trailing]).toEqual(['closing']);
});

test('words and finished work join the saved row, what runs and what the row lacks stay with the turn', () => {
  const [held, fresh] = ['held', 'fresh'].map((fileId) => ({ fileId, filename: fileId }));
  const artifacts = held && fresh ? [held, fresh] : [];
  const row = {
    text: 'One',
    steps: [work('read', 'running'), work('search', 'running')],
    artifacts: artifacts.slice(0, 1),
    reply: { taskId: 'run' },
  };
  const steps = [work('read', 'done'), work('search', 'running'), work('write', 'done')];
  const { rows, turn } = mergeRunning(live('One two', { steps, artifacts }), [asked, row]);
  expect(rows.get(row)).toEqual({ text: 'One two', steps: [steps[0], steps[2]] });
  expect(turn).toMatchObject({ message: undefined, text: '', steps: [steps[1]], artifacts: [fresh] });
});

test('from a steered message in the rest on, the rest stands in the running turn', () => {
  const row = { text: 'One' };
  const { rows, turn } = mergeRunning(live('One two three', { steps: [steer('more', 7)] }), [asked, row]);
  expect(rows.get(row)?.text).toBe('One');
  expect(turn).toMatchObject({ text: ' two three', steps: [{ id: 'more', replyAt: 4 }] });
});

test('of the queue only what is steered into this turn is added, and nothing that a row holds', () => {
  const row = { text: 'One two', steps: [steer(steerStepId('held'), 3)] };
  const steers = [
    { taskId: 'held', into: 'run', seq: 1, text: 'Held', taken: true },
    { taskId: 'new', into: 'run', seq: 2, text: 'New', taken: false },
    { taskId: 'other', into: 'earlier', seq: 1, text: 'Other', taken: true },
  ];
  expect(runningAsDrawn(live('One two'), [asked, row], steers).steps).toMatchObject([{ title: 'New' }]);
});
