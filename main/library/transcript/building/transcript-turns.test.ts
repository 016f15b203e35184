/*
 * Follows whole logs through `transcriptTurns` to the rows that a reader sees. The first half
 * covers recordings, with their offsets, speaker corrections, pages and excerpts. The second
 * covers chats, where the events of a run are gathered and placed on particular rows: steps on the
 * first reply, output on the last, and questions, work cards and refusals by rules of their own.
 * Events without an `invocationId` of their own share one run, which many of the chat cases rely
 * on.
 */
import { describe, expect, test } from 'vitest';
import type { StoredRecord } from '../../../base/values/stored-values.ts';
import { excerpt, speakersOf } from '../excerpt.ts';
import { page, pageBefore, revisionOf } from '../transcript-pages.ts';
import { transcriptTurns } from '../transcript-turns.ts';
import { call, log, reply, result, second, TASK, user } from './chat-log.fixture.ts';

const chat = (...events: StoredRecord[]) => transcriptTurns(log(...events), undefined, true);
const queued = { queueTaskId: TASK };

/**
 * Even numbers are spoken by speaker 10 and odd ones by speaker 2, so sorting speakers as text
 * would give the wrong order.
 */
const line = (number: number, metadata: StoredRecord = {}) => ({
  author: `Speaker ${10 - (number % 2) * 8}`,
  content: `line ${number}`,
  customMetadata: { type: 'audio_transcription', audioId: 'a', audioOffset: number, ...metadata },
});
const lines = (count: number) => log(...Array.from({ length: count }, (_, number) => line(number)));

describe('a recording', () => {
  test('its lines carry their place, and the corrections of the account that reads them', () => {
    // Two accounts corrected the same line differently, and each must see only its own correction.
    const corrected = line(0, { resultVersion: 'v', speakerCorrections: { user_mika: 3, user_jonas: 4 } });
    // An offset below zero or far too large is dropped while its line stays. The partial event and
    // the one whose content is a number give no row, so three of five remain.
    const events = log(
      corrected,
      line(-1),
      line(1_700_000_000_000),
      { ...line(3), partial: true },
      { content: 5 },
    );
    const rows = transcriptTurns(events, 'user_mika');
    expect(rows[0]).toStrictEqual({
      author: 'Speaker 10',
      timestamp: second(0),
      text: 'line 0',
      offsetMs: 0,
      audioId: 'a',
      resultVersion: 'v',
      eventId: 'e0',
      correction: 3,
    });
    expect(rows.map(({ offsetMs }) => offsetMs)).toEqual([0, undefined, undefined]);
    // The revision must differ between accounts, because the same log shows them different
    // corrections.
    expect(revisionOf(rows)).not.toBe(revisionOf(transcriptTurns(events, 'user_jonas')));
    expect(revisionOf([])).toBe('0-da39a3ee5e6b4b0d3255bfef95601890afd80709');
  });

  // Columns are the cut, the cursor, the first offset, the number of rows and the next cursor. Of
  // 450 rows, `page` at 250 takes 250 to 449 and reaches the end exactly, so there is no next
  // cursor. `pageBefore` at 999 is held to the end, takes the same rows and goes on from 250.
  test.each([
    [page, 0, 0, 200, '200'],
    [page, 250, 250, 200, undefined],
    [page, 400, 400, 50, undefined],
    [page, 999, undefined, 0, undefined],
    [pageBefore, 999, 250, 200, '250'],
    [pageBefore, 50, 0, 50, undefined],
    [pageBefore, 0, undefined, 0, undefined],
  ])('%o at %i', (cut, cursor, first, length, nextCursor) => {
    const rows = transcriptTurns(lines(450));
    const { turns, ...stamps } = cut(rows, cursor);
    expect([turns[0]?.offsetMs, turns.length]).toEqual([first, length]);
    // Only `pageBefore` gives its rows a position.
    expect(turns[0]?.position).toBe(cut === pageBefore ? first : undefined);
    expect(stamps).toEqual({ nextCursor, revision: revisionOf(rows) });
  });

  test('an excerpt reaches six rows to either side, and over events that show nothing', () => {
    // `e7` loses its words and so has no row. It must not use up one of the six places, which is
    // why the rows before `e9` reach back to 2.
    const events = lines(20).map((event) => (event.id === 'e7' ? { ...event, content: '' } : event));
    const around = (id: string) => excerpt(events, id).map((row) => (row.isSourceLine ? '*' : row.offsetMs));
    expect(around('e9')).toEqual([2, 3, 4, 5, 6, 8, '*', 10, 11, 12, 13, 14, 15]);
    // Only one row stands before `e1`, and the missing ones aren't made up for on the other side.
    expect(around('e1')).toEqual([0, '*', 2, 3, 4, 5, 6, 8]);
    expect(around('e7')).toEqual([]);
    expect(speakersOf(events)).toEqual([2, 10]);
  });
});

describe('a chat', () => {
  const resume = (control: StoredRecord) => ({ control: { kind: 'authorization_resume', ...control } });

  // The last column lists the texts of the rows, and an empty list means that no row is shown. A
  // resumed authorization shows only when the user typed an answer, and then with the words of the
  // message, not the stored answer. An agent's message shows its own trimmed text instead.
  test.each([
    [{ inboxHandOff: { inboxItemId: 't' } }, ['@[todo:t]']],
    [{ scheduledRun: {} }, []],
    [resume({ authorizationType: 'oauth' }), []],
    [resume({ authorizationType: 'ask', selectedOption: 'Approve' }), []],
    [resume({ authorizationType: 'ask', answer: 'Blue' }), ['words']],
    [{ agentMessage: { messageId: 'm', conversationId: 'c', kind: 'end', text: ' Done ' } }, ['Done']],
  ])('a message with %j', (metadata, texts) => {
    expect(chat(user('words', metadata)).map(({ text }) => text)).toEqual(texts);
  });

  // A message of another run stands in the middle, but the later calls belong to the first run
  // again, so their steps still go to "Saved.".
  test('the steps stand on a run’s first reply; what it made, and the rating, on its last', () => {
    const rows = chat(
      user('Remember this', { ...queued, source: 'ring' }),
      call('save', 'memory_save', { content: ' - Likes tea' }),
      result('save', 'memory_save', { status: 'ok', target: 'profile' }),
      reply('Saved.', queued),
      { ...user('Something else'), invocationId: 'other' },
      call('failed', 'memory_save', { content: 'Likes coffee' }),
      result('failed', 'memory_save', { status: 'full', target: 'memory' }),
      reply('Anything more?', { ...queued, feedback: { rating: 'up' } }),
    );
    expect(rows.map(({ text, taskId }) => [text, taskId])).toEqual([
      ['Remember this', TASK],
      ['Saved.', TASK],
      ['Something else', undefined],
      ['Anything more?', TASK],
    ]);
    const [asked, first, , last] = rows;
    expect(asked).toMatchObject({ fromRing: true, messageId: 'e0' });
    // The span runs from the user's message to the last event of the run, so it is wider than the
    // steps themselves.
    expect(first).toMatchObject({
      steps: [{ id: 'save' }, { id: 'failed' }],
      startedAt: second(0),
      finishedAt: second(7),
    });
    expect([first?.remembered, first?.reply, last?.steps]).toEqual([undefined, undefined, undefined]);
    // Only the save that succeeded is remembered, with its list dash removed. The one that met a
    // full memory appears among the steps alone.
    expect(last).toMatchObject({
      remembered: [{ id: 'save', text: 'Likes tea', view: 'about' }],
      reply: { taskId: TASK, rating: { rating: 'up' } },
    });
  });

  // Neither reply has words, so the run has no reply to carry its output. The row goes to `e1`,
  // the last event that brought something, and shows the places of `e0` too. The later call made
  // nothing and can't take the row.
  test('a run without words shows what it made on the last event that made something', () => {
    // A search without places still shows when it says that the location was unavailable.
    const places = [{ query: 'tea', places: [], locationUnavailable: true }];
    expect(chat(reply('', { places }), reply('', { places }), call('late'))).toMatchObject([
      { text: '', messageId: 'e1', places: [{ eventId: 'e0' }, { eventId: 'e1' }] },
    ]);
  });

  // The empty reply doesn't count as one, so the stopped event stands in as the first and last
  // reply and carries the steps.
  test('a run that was stopped before it said anything has a row with its steps', () => {
    const rows = chat(call('search'), { ...reply(''), interrupted: true });
    expect(rows).toMatchObject([{ text: '', stopped: true, steps: [{ id: 'search', status: 'failed' }] }]);
    expect(rows[0]?.reply).toBeUndefined();
  });

  test('steering words are a step: before the reply that answers them, or at the end of the one they came into', () => {
    // The steer has a task id of its own, yet the rows must keep the id of the run that it went
    // into.
    const steer = user('Shorter', { queueTaskId: 'steer', steer: { intoTaskId: TASK } });
    const run = [user('Go', queued), call('before'), reply('Long'), steer, call('after')];
    // Steering steps are shown by their `replyAt` and the others by id, so one list proves both
    // order and place.
    const stepsOf = (...events: StoredRecord[]) =>
      chat(...events).map(({ steps = [], taskId }) => [
        taskId,
        ...steps.map(({ id, replyAt }) => replyAt ?? id),
      ]);
    expect(stepsOf(...run, reply('Short'))).toEqual([[TASK], [TASK, 'before'], [TASK, 0, 'after']]);
    expect(stepsOf(...run)).toEqual([[TASK], [TASK, 'before', 'Long'.length, 'after']]);
  });

  test('a question stands for itself, its typed answer before the work goes on, and the wait counts as no work', () => {
    const request = {
      type: 'ask',
      functionCallId: 'confirm',
      ask: { prompt: 'Which day?', options: [], freeText: true },
    };
    const asking = (state: StoredRecord) =>
      call(
        'confirm',
        'adk_request_confirmation',
        { originalFunctionCall: { id: 'work' } },
        { requestedAuthorizations: [{ ...request, ...state }] },
      );
    // While the question is open, its prompt is the only row and the call before it shows nothing.
    expect(chat(call('work'), asking({ status: 'pending' }))).toMatchObject([
      { text: 'Which day?', askOnly: true },
    ]);

    // The question comes at second 1 and the result at 41. These 40 seconds of waiting move the
    // start from 0 to 40.
    const rows = chat(
      call('work'),
      asking({ status: 'answered', decision: { answer: 'Friday' } }),
      { ...result('work'), timestamp: second(41) },
      { ...reply('Booked.'), timestamp: second(42) },
    );
    expect(rows.slice(-2)).toMatchObject([
      { author: 'user', text: 'Friday', timestamp: second(41) },
      { text: 'Booked.', startedAt: second(40), finishedAt: second(42) },
    ]);
    // The answer is read from the card of the question and has no message of its own that could be
    // named.
    expect(rows.at(-2)).not.toHaveProperty('messageId');
  });

  test('an application that is asked for twice is asked for once, in the later place', () => {
    const asks = (...apps: string[]) =>
      reply('Connect', {
        requestedAuthorizations: apps.map((app) => ({
          type: 'oauth',
          displayName: app,
          app,
          status: 'pending',
          authUrl: 'https://a.example',
        })),
      });
    // The first row loses only the application that is asked for again and keeps the other.
    const rows = chat(asks('gmail', 'slack'), asks('gmail'));
    expect(rows.map(({ authorizations }) => authorizations?.map(({ app }) => app))).toEqual([
      ['slack'],
      ['gmail'],
    ]);
  });

  // Cards of one run session share a row that keeps the event id and time of the first card but
  // takes the text and point of the last. The proposal gets no row of its own. A card of version 2
  // doesn't read as one, so its reply stays as plain words.
  test('the cards of one piece of work are one row that says the latest; an agent’s stand alone', () => {
    const card = (text: string, fields: StoredRecord) =>
      reply(text, {
        workCard: {
          version: 1,
          kind: 'todo',
          runSessionId: 'r',
          title: 'T',
          point: 'news',
          at: text,
          ...fields,
        },
      });
    const rows = chat(
      card('begun', { point: 'handed_off' }),
      card('agent', { agent: 'codex' }),
      card('proposal', { kind: 'proposal', proposal: {} }),
      card('finished', { point: 'done' }),
      card('later version', { version: 2 }),
    );
    expect(
      rows.map(({ text, workCard }) => [text, workCard?.eventId, workCard?.at, workCard?.point]),
    ).toEqual([
      ['finished', 'e0', 'begun', 'done'],
      ['agent', 'e1', 'agent', 'news'],
      ['later version', undefined, undefined, undefined],
    ]);
  });

  const failure = (metadata: StoredRecord) => ({ ...reply('', metadata), errorCode: 'internal' });

  // False means an answer that isn't complete, undefined a row that is no answer at all. The last
  // case fails in an event without a task, so it can only be tied to the answer through their
  // common run.
  test.each([
    ['complete', [reply('A', queued)], true],
    ['of a task that is no UUID', [reply('A', { queueTaskId: 'task' })], undefined],
    ['cut by the allowance', [reply('A', { ...queued, usageStopped: 'limit' })], undefined],
    ['still working', [reply('A', queued), call('more', 'memory_search', {}, queued)], false],
    ['of an earlier attempt', [reply('A', queued), { ...reply('B', queued), invocationId: 'again' }], false],
    ['followed by a failure', [reply('A', queued), failure(queued)], false],
    ['in a run that failed elsewhere', [reply('A', queued), failure({})], false],
  ])('an answer that is %s', (_case, events, isComplete) => {
    // Only the first row is looked at, which for the repeated attempt is the older answer.
    const [answer] = chat(...events);
    expect([answer?.resultId, answer?.resultComplete]).toEqual([
      isComplete === undefined ? undefined : TASK,
      isComplete,
    ]);
  });

  const limit = { text: 'You have reached your Noriva AI limit for now.' };

  // A time until which the allowance is used up is given only for the `ai_usage` metric. Another
  // metric, or a message that isn't JSON, falls back to the general words.
  test.each([
    [
      'limit_exceeded',
      JSON.stringify({ metric: 'ai_usage', resetsAt: second(9) }),
      { usedUpUntil: Date.parse(second(9)) },
    ],
    ['limit_exceeded', JSON.stringify({ metric: 'chats', resetsAt: second(9) }), limit],
    ['limit_exceeded', 'Too many', limit],
    ['upgrade_required', '', { text: 'This needs a Noriva plan upgrade.' }],
  ])('the refusal %s %s', (errorCode, errorMessage, refusal) => {
    // The strict comparison proves that the reply's own text isn't shown, and that the row has
    // neither a message id nor a result.
    expect(chat({ ...reply('For the log', queued), errorCode, errorMessage })).toStrictEqual([
      { author: 'quenby_agent', timestamp: second(0), text: '', refusal, taskId: TASK },
    ]);
  });
});
