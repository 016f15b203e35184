/*
 * Checks how single events of an answer are judged, how those judgements add up over several
 * attempts, and which results are reported as delivered. The tables pair a handmade event with the
 * expected verdict, and `event` supplies a plain, complete answer from which each case departs in
 * a detail or two. Nothing is shared between cases but constants, so their order doesn't matter.
 */
import { describe, expect, test } from 'vitest';
import type { SessionEvent } from '../conversation/events/session-event.ts';
import {
  type AnswerOutcome,
  answerAttemptFailed,
  answerAttemptOutcome,
  answerEventFailed,
  isCompleteAnswerEvent,
  resultDeliveryIdentities,
} from './answer-outcomes.ts';

const task = '0189f7a0-1111-4222-8333-444444444444';
const other = '0189f7a0-1111-4222-8333-555555555555';

/**
 * `fields` is spread last and wins over the defaults. A case that passes `content` as a string
 * therefore replaces the whole content, and `parts` no longer counts.
 */
const event = (fields: Partial<SessionEvent>, parts: object[] = [{ text: 'Hello' }]): SessionEvent => ({
  id: 'e',
  author: 'quenby_agent',
  timestamp: '',
  content: { role: 'model', parts },
  ...fields,
});

// The two verdicts differ where an event reports a fault but the attempt goes on. Code '500'
// beside a function call gives `event: true, attempt: false`, since the model still waits for its
// call; with `cutOffByError` the attempt is over despite the call. An empty `usageStopped` counts
// too, because the check is for null and not for truth.
test.each<[string, SessionEvent, { event: boolean; attempt: boolean }]>([
  ['a plain answer', event({ finishReason: 'STOP' }), { event: false, attempt: false }],
  ['any other end', event({ finishReason: 'MAX_TOKENS' }), { event: true, attempt: true }],
  [
    'an error while a call runs',
    event({ errorCode: '500' }, [{ functionCall: {} }]),
    { event: true, attempt: false },
  ],
  [
    'a call that was cut off',
    event({ customMetadata: { cutOffByError: true } }, [{ functionCall: {} }]),
    { event: true, attempt: true },
  ],
  [
    'a call that ran out of usage',
    event({ custom_metadata: { usageStopped: '' } }),
    { event: true, attempt: true },
  ],
  [
    'a message after a code result',
    event({ errorMessage: 'x' }, [{ text: '' }, { codeExecutionResult: {} }]),
    { event: true, attempt: false },
  ],
  [
    'a code after a code result',
    event({ error_code: 'x' }, [{ codeExecutionResult: {} }]),
    { event: true, attempt: true },
  ],
  ['a streamed piece', event({ errorCode: 'x', partial: true }), { event: true, attempt: false }],
])('%s', (_, given, failed) => {
  expect({ event: answerEventFailed(given), attempt: answerAttemptFailed(given) }).toEqual(failed);
});

test.each<[string, SessionEvent, boolean]>([
  ['words', event({}), true],
  ['thoughts alone', event({}, [{ text: 'Hm', thought: true }]), false],
  ['words with a call', event({}, [{ text: 'Wait' }, { functionCall: {} }]), false],
  ['words of an agent', event({ customMetadata: { agent: {} } }), false],
  [
    'words that ask for leave',
    event({ customMetadata: { requestedAuthorizations: [{ type: 'oauth' }] } }),
    false,
  ],
  ['a status', event({ type: 'status' }), false],
  ['an unfinished turn', event({ turnComplete: false }), false],
])('%s complete an answer: %s', (_, given, complete) => {
  expect(isCompleteAnswerEvent(given)).toBe(complete);
});

describe('the outcome of an answer', () => {
  const failure = { errorCode: 'x' };

  test.each<[string, AnswerOutcome | undefined, SessionEvent, AnswerOutcome]>([
    ['begins with its first event', undefined, event({}), { failed: false, complete: true }],
    [
      'ends with a later attempt that fails',
      { invocationId: 'A', failed: false, complete: true },
      event({ ...failure, invocationId: 'B' }),
      { invocationId: 'B', failed: true, complete: false },
    ],
    [
      'loses its attempt with a failure that names none',
      { invocationId: 'A', failed: true, complete: false },
      event(failure),
      { failed: true, complete: false },
    ],
    [
      'stays failed until another attempt',
      { invocationId: 'A', failed: true, complete: false },
      event({}),
      { invocationId: 'A', failed: true, complete: false },
    ],
    [
      'starts afresh with another attempt',
      { invocationId: 'A', failed: true, complete: false },
      event({ invocation_id: 'B' }),
      { invocationId: 'B', failed: false, complete: true },
    ],
  ])('%s', (_, before, given, after) => {
    // `toEqual` treats a property that is undefined like one that is absent, so the cases without
    // an invocation needn't spell out `invocationId: undefined`.
    expect(answerAttemptOutcome(before, given)).toEqual(after);
  });
});

// Of seven events two results remain. The thought alone has no words to deliver, the later answers
// repeat the key of the first, `agentTurn` marks an agent's words, and 'x' is no UUID. The
// transcript counts although its author is a user, since author and role are checked for answers
// alone. It comes first because the event before it yielded nothing.
test('results that came are told once each, in their order', () => {
  const transcript = { type: 'audio_transcription', audioId: other, resultVersion: task };
  const answered = { customMetadata: { queueTaskId: task } };
  expect(
    resultDeliveryIdentities([
      event(answered, [{ text: 'Hm', thought: true }]),
      event({ author: 'user_1', customMetadata: transcript, content: 'What was said' }),
      event(answered),
      event(answered, [{ text: 'more' }]),
      event({ ...answered, author: 'user-1' }),
      event({ customMetadata: { queueTaskId: other, agentTurn: {} } }),
      event({ customMetadata: { ...transcript, resultVersion: 'x' }, content: 'What was said' }),
    ]),
  ).toEqual([
    { resultKind: 'transcript', resultId: other, resultVersion: task, contentState: 'complete' },
    { resultKind: 'answer', resultId: task, resultVersion: task, contentState: 'snapshot' },
  ]);
});
