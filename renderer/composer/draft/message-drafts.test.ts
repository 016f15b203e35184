import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { keepDrafts, takeOver } from '../../kit/page/kept-drafts.ts';
import { later } from '../../kit/page.fixture.ts';
import { recipientFromPick, recipientKey } from '../recipients/recipient.ts';
import { readRecipients, writeRecipients } from '../recipients/recipient-store.ts';
import { attemptFor, recipientAttempt } from '../sending/send-attempts.ts';
import type { CarriedItem } from './carried-item.ts';
import { device, QUOTE, todo } from './draft.fixture.ts';
import { forgetDrafts, readDraft, readQuote, writeDraft, writeQuote } from './draft-store.ts';
import { leftToCore, letGoOfArrived, messageDrafts } from './message-drafts.ts';
import { moveWholeDraft } from './move-whole-draft.ts';
import { pastedPictures, pictureId } from './pasted-pictures.ts';
import { idOf, mentionPillId, pillMark } from './pill-marks.ts';
import { addPick, addToStrip, readStrip, removeFromStrip } from './strip-store.ts';
import {
  draftNamed,
  forgetUnsentDrafts,
  newTopicDraft,
  norivaDraftKey,
  unsentDraft,
} from './unsent-drafts.ts';

const ASKED_ABOUT = { kind: 'todo', id: 't', title: 'Asked about' } as const;
const newTopic = () => newTopicDraft(unsentDraft(''));

const KINDS = [messageDrafts, pastedPictures];

/** Every byte there is, more often than one part of the text holds. */
const pasted = (bytes = 100_000): CarriedItem => ({
  id: pictureId(),
  kind: 'pasted',
  name: 'shot',
  mime: 'image/png',
  bytes,
  data: Uint8Array.from({ length: 100_000 }, (_, at) => at),
});

const page = new EventTarget();
const core = { kept: new Map<string, string>(), forgotten: [] as string[], writes: 0, isFull: false };

/** A page that loads, until it ends. */
function load() {
  const keep = async (place: string, draft: string | null) => {
    core.writes += 1;
    if (core.isFull) throw new Error('The disk is full.');
    if (draft === null) {
      core.kept.delete(place);
      core.forgotten.push(place);
    } else core.kept.set(place, draft);
  };
  const before = [...core.kept];
  const stops = KINDS.map((kind) => keepDrafts({ keep }, kind, before));
  function end() {
    for (const stop of stops) stop();
    forgetDrafts();
    forgetUnsentDrafts();
  }
  onTestFinished(end);
  return end;
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('window', page);
  core.kept.clear();
  core.forgotten = [];
  core.writes = 0;
  core.isFull = false;
});
afterEach(() => void vi.useRealTimers());

test('a message comes back with its pills, recipients and quote, each where it stood', () => {
  const codex = recipientFromPick({ kind: 'agent', provider: 'codex' });
  const mention = mentionPillId(recipientKey(codex));
  const end = load();
  addToStrip('agent:1', [device('notes'), { ...todo('Call Jonas'), id: 'strip-1' }]);
  const shot = pasted();
  addToStrip('agent:1', [shot]);
  writeRecipients('agent:1', [codex]);
  writeQuote('agent:1', QUOTE);
  writeDraft(
    'agent:1',
    `${pillMark(mention)} see ${pillMark('notes')}, ${pillMark(shot.id)}${pillMark('strip-1')}!`,
  );
  vi.advanceTimersByTime(300);
  end();

  load();
  const shown = [...readDraft('agent:1').text].map((character) => {
    const id = idOf(character);
    return id ? `[${readStrip('agent:1').find((item) => item.id === id)?.name ?? id}]` : character;
  });
  expect(shown.join('')).toBe(`[${mention}] see [notes], [shot][Call Jonas]!`);
  expect([readRecipients('agent:1'), readQuote('agent:1')]).toEqual([[codex], QUOTE]);
  // Under the same id, or a message that was on its way would count as another.
  expect(readStrip('agent:1')).toContainEqual(shot);
});

test('a pasted picture is kept once, however much is typed, and goes with its message', () => {
  const end = load();
  const [shot, large] = [pasted(), pasted(30 * 1024 * 1024)];
  addToStrip('agent:1', [shot, large]);
  const kept = () => [...core.kept].filter(([, draft]) => draft.length > 100_000).map(([place]) => place);
  expect(kept()).toEqual([shot.id]);
  core.kept.delete(shot.id);
  writeDraft('agent:1', 'Which column is wrong?');
  vi.advanceTimersByTime(300);
  expect(kept()).toEqual([]);
  end();

  // The picture is missing, as after a full disk. The words are not.
  const endNext = load();
  expect([readDraft('agent:1').text, readStrip('agent:1')]).toEqual(['Which column is wrong?', []]);
  addToStrip('agent:1', [shot]);
  vi.advanceTimersByTime(300);
  endNext();

  load();
  expect(kept()).toEqual([shot.id]);
  removeFromStrip('agent:1', shot.id);
  expect(kept()).toEqual([]);
});

test('what the core could not write is told again, at the latest when the page goes', async () => {
  const end = load();
  const [shot, sent] = [pasted(), pasted()];
  addToStrip('agent:2', [sent]);
  vi.advanceTimersByTime(300);
  core.isFull = true;
  addToStrip('agent:1', [shot]);
  writeDraft('agent:1', 'Which column is wrong?');
  removeFromStrip('agent:2', sent.id);
  await vi.advanceTimersByTimeAsync(300);
  core.isFull = false;
  page.dispatchEvent(new Event('pagehide'));
  await vi.advanceTimersByTimeAsync(0);
  end();
  expect([...core.kept.keys()].sort()).toEqual(['message:agent:1', shot.id]);
  expect(core.kept.get('message:agent:1')).toContain('Which column');
});

test('a draft is kept while it is written, at the latest when the page goes, and is forgotten when it is sent', async () => {
  const end = load();
  for (const length of Array(100).keys()) {
    writeDraft('noriva:1', 'x'.repeat(length + 1));
    vi.advanceTimersByTime(10);
  }
  expect(core.writes).toBeLessThan(6);

  writeDraft('noriva:1', 'The last words');
  page.dispatchEvent(new Event('pagehide'));
  await Promise.resolve();
  expect([...core.kept.values()].join()).toContain('The last words');

  writeDraft('noriva:1', '');
  expect(core.kept.size).toBe(0);

  // What the screen put there comes again by itself.
  addPick('noriva:1', { kind: 'todo', id: 't', title: 'Asked about' });
  writeDraft('noriva:2', 'Of an account that leaves');
  vi.advanceTimersByTime(300);
  end();
  vi.advanceTimersByTime(300);
  expect([...core.kept.keys()]).toEqual(['message:noriva:2']);
});

test('a message that was on its way as the page went is sent again under the same ids', async () => {
  const idsOf = (words: string) => {
    const attempt = attemptFor('agent:1', undefined, words);
    const { requestId, messageId, thread } = recipientAttempt(attempt, 'claude', words);
    return [requestId, messageId, thread()];
  };
  const end = load();
  writeDraft('agent:1', 'Add the prices');
  const sent = idsOf('Add the prices');
  page.dispatchEvent(new Event('pagehide'));
  await Promise.resolve();
  end();

  load();
  expect(idsOf('Add the prices')).toEqual(sent);
  writeDraft('agent:1', 'Add the prices of last year');
  expect(idsOf('Add the prices')).not.toEqual(sent);
});

test('so is one that was on its way as the application crashed, however soon', async () => {
  const messageId = () =>
    recipientAttempt(attemptFor('agent:1', undefined, 'words'), 'claude', 'w').messageId;
  const end = load();
  for (const text of ['Add', 'Add the prices']) writeDraft('agent:1', text);
  const sent = messageId();
  await Promise.resolve();
  end();

  load();
  expect([messageId(), readDraft('agent:1').text]).toEqual([sent, 'Add the prices']);
});

test('one that the chat shows by then leaves the field of the next page, unless it was changed', async () => {
  const requestId = () => recipientAttempt(attemptFor('noriva:1', QUOTE, 'words'), 'noriva:1', 'w').requestId;
  const end = load();
  addToStrip('noriva:1', [todo('Call Jonas')]);
  writeQuote('noriva:1', QUOTE);
  writeDraft('noriva:1', 'By Friday');
  const task = requestId();
  // It may still be refused, and its page would have the words back.
  letGoOfArrived('noriva:1', task);
  page.dispatchEvent(new Event('pagehide'));
  await Promise.resolve();
  end();

  const endNext = load();
  letGoOfArrived('noriva:1', 'another task');
  expect(readDraft('noriva:1').text).toBe('By Friday');
  letGoOfArrived('noriva:1', task);
  expect([readDraft('noriva:1').text, readStrip('noriva:1'), readQuote('noriva:1')]).toEqual([
    '',
    [],
    undefined,
  ]);

  writeDraft('noriva:1', 'By Monday');
  const next = requestId();
  page.dispatchEvent(new Event('pagehide'));
  await Promise.resolve();
  endNext();
  load();
  writeDraft('noriva:1', 'By Monday, please');
  letGoOfArrived('noriva:1', next);
  expect(readDraft('noriva:1').text).toBe('By Monday, please');
});

test('a new thread about an item finds its words again', () => {
  const end = load();
  const key = newTopicDraft(unsentDraft('todo:1'));
  writeDraft(key, 'Is this still open?');
  vi.advanceTimersByTime(300);
  end();
  load();
  expect(readDraft(newTopicDraft(unsentDraft('todo:1'))).text).toBe('Is this still open?');
});

test('words that the core has do not come back, while they still stand in their field', async () => {
  const end = load();
  const answer = later<void>();
  writeDraft('noriva:1', 'Four');
  vi.advanceTimersByTime(300);
  const answering = leftToCore('noriva:1', 'Four', answer.promise);
  expect(core.kept.size).toBe(0);
  writeDraft('noriva:1', 'Four\nBy the window');
  end();

  load();
  expect(readDraft('noriva:1').text).toBe('By the window');
  writeDraft('noriva:1', 'Four');
  answer.fail(new Error('The disk is full.'));
  await expect(answering).rejects.toThrow();
  expect([...core.kept.values()].join()).toContain('Four');
});

/** A chat that has begun on this page keeps the draft of its new topic. */
function begunHere() {
  draftNamed(unsentDraft(''), '1');
  return norivaDraftKey('1');
}

test.each<[string, () => string, () => unknown, boolean]>([
  ['is free', () => 'noriva:1', () => {}, true],
  ['has not been opened', newTopic, () => {}, true],
  ['has an item that comes by itself', () => 'noriva:1', () => addPick('noriva:1', ASKED_ABOUT), false],
  ['has the words of another new topic', newTopic, () => writeDraft(newTopic(), 'Here'), false],
  ['is about to have some', newTopic, newTopic, false],
  ['is a chat that began there', begunHere, () => writeDraft('noriva:1', 'Here'), false],
  ['is a chat that began here', () => 'noriva:1', () => writeDraft(begunHere(), 'Here'), false],
])('the words of a closed window go on in another where their place %s: %s', (_, place, open, isTaken) => {
  const end = load();
  const shot = pasted();
  const there = place();
  addToStrip(there, [shot]);
  writeDraft(there, 'Half a question');
  vi.advanceTimersByTime(300);
  const left = [...core.kept];
  end();
  core.kept.clear();

  load();
  open();
  const taken: string[] = [];
  const bridge = { takeOver: async (_place: string, draft: string) => void taken.push(draft) };
  takeOver(bridge, KINDS, left);
  const places = [norivaDraftKey('1'), newTopic()];
  const shown = places.map((key) => readDraft(key).text);
  expect([shown.includes('Half a question'), taken.length]).toEqual([isTaken, isTaken ? 1 : 0]);
  expect(places.flatMap(readStrip).some(({ id }) => id === shot.id)).toBe(isTaken);
  // Where it has no room it stays with its words, and this page must not have it forgotten.
  vi.advanceTimersByTime(300);
  expect(core.forgotten).not.toContain(shot.id);
});

test('what was taken over is forgotten where it stood once it has moved on, however soon', () => {
  const end = load();
  writeDraft('noriva', 'Half a question');
  vi.advanceTimersByTime(300);
  const left = [...core.kept];
  end();
  core.kept.clear();

  load();
  writeDraft('noriva:2', 'Somebody is writing here');
  const bridge = { takeOver: async (place: string, draft: string) => void core.kept.set(place, draft) };
  takeOver(bridge, [messageDrafts], left);
  // The page gets to know which chat that is.
  moveWholeDraft('noriva', 'noriva:1');
  vi.advanceTimersByTime(300);
  expect([...core.kept.keys()].sort()).toEqual(['message:noriva:1', 'message:noriva:2']);
});

test('what was taken over is kept whole from the first moment', () => {
  const end = load();
  addToStrip('noriva', [pasted()]);
  writeDraft('noriva', 'Half a question');
  vi.advanceTimersByTime(300);
  const left = [...core.kept];
  end();
  core.kept.clear();

  load();
  const takeUnlessNewer = async (place: string, draft: string) => {
    if (!core.kept.has(place)) core.kept.set(place, draft);
  };
  takeOver({ takeOver: takeUnlessNewer }, KINDS, left);
  const kept = () => [...core.kept].sort();
  expect(kept()).toEqual(left.sort());
  vi.advanceTimersByTime(300);
  expect(kept()).toEqual(left.sort());
});
