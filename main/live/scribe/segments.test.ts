/*
 * Drives createSegments by hand with explicit times, so the wait for companions is tested without
 * a real clock. The spoken helper builds the words, and messagesOf turns them into a commit and
 * the timestamps that belong to it. The first test feeds these to receive and expire itself and
 * watches order and deadlines. The later ones go through finished, which passes one commit with
 * chosen companions through a new set of segments and answers what comes out first. They then
 * compare its turns and transforms.
 */
import { expect, test } from 'vitest';
import { companionsOf } from './requests.ts';
import { createSegments } from './segments.ts';
import { type CompanionMessage, runTogether } from './server-messages.ts';
import { spoken } from './socket.fixture.ts';

function segmentsFor(query: string, spellings = {}) {
  return createSegments({
    companions: companionsOf(`wss://host/?${query}`),
    spellings,
    // An offset other than 0 shows whether times were moved to the meeting's timeline: a word
    // ending at 3.5 s must come out as 4500.
    offsetMs: () => 1000,
  });
}

/**
 * Neither message has a segment number, so they can only be matched by equal text. Both take it
 * from the same words, where a "b:" mark is already gone.
 */
function messagesOf(said: string, from = 0) {
  const words = spoken(said, from);
  const text = runTogether(words);
  return {
    committed: { type: 'committed_transcript', text },
    timestamps: { type: 'committed_transcript_with_timestamps', text, words },
  } as const;
}

test('segments finish in the order they were committed, and a late companion goes to no other', () => {
  const segments = segmentsFor('include_timestamps=true');
  const [first, second, third] = [messagesOf('Yes.'), messagesOf('No.', 3), messagesOf('Yes.', 9)];
  segments.receive(first.committed, 0);
  segments.receive(second.committed, 500);
  expect(segments.receive(second.timestamps, 600)).toEqual([]);
  expect(segments.settling()).toBe('Yes. No.');
  expect(segments.expire(1999)).toEqual([]);
  // At 1999 the first segment still holds back the second, which has been complete since 600. At
  // 2000 its wait is over, so both finish in one call, the first without an end time.
  expect(segments.expire(2000).map(({ endMs }) => endMs)).toEqual([undefined, 4500]);

  segments.receive(third.committed, 2100);
  // Two segments now read "Yes." and lack timestamps. The one that finished without them is asked
  // first, so the third stays open until its own arrive.
  expect(segments.receive(first.timestamps, 2500)).toEqual([]);
  expect(segments.receive(third.timestamps, 2600)).toMatchObject([{ endMs: 10_500 }]);
});

const SAID = 'Call (Ana) b:Lopez at 555';
const TEXT = 'Call (Ana) Lopez at 555';
const entity = (text: string, type: string, startChar = TEXT.indexOf(text)) => ({
  text,
  type,
  startChar,
  endChar: startChar + text.length,
});
const found = (...entities: ReturnType<typeof entity>[]): CompanionMessage => ({
  type: 'committed_transcript_entities',
  text: TEXT,
  entities,
});
const redacted = (redactedText: string): CompanionMessage => ({
  type: 'redacted_transcript',
  text: TEXT,
  redactedText,
});
const BOTH = found(entity('Ana', 'name'), entity('555', 'phone_number'));
const REDACTING = 'entity_detection=all&entity_redaction=all';

/**
 * The timestamps go in last, so the segment can't finish before the given companions are attached.
 * If an awaited one is missing, close finishes it with what it has.
 */
function finished(query: string, companions: CompanionMessage[], said = SAID, spellings = {}) {
  const segments = segmentsFor(`include_timestamps=true&${query}`, spellings);
  const { committed, timestamps } = messagesOf(said);
  const all = [committed, ...companions, timestamps].flatMap((message) => segments.receive(message, 0));
  return [...all, ...segments.close()][0];
}

// Each row gives the query, the companions, the expected turn texts and the transforms. Where the
// redacted text fits the entities, the two speakers keep their turns; in the fallback rows all
// becomes one turn, and without a usable text that is only {REDACTED}.
test.each([
  [
    'all types',
    REDACTING,
    [BOTH, redacted('Call ({NAME_1}) Lopez at {PHONE_NUMBER_1}')],
    ['Call ({NAME})', 'Lopez at {PHONE_NUMBER}'],
    {},
  ],
  [
    'one type',
    REDACTING,
    [BOTH, redacted('Call ({NAME_1}) Lopez at 555')],
    ['Call ({NAME})', 'Lopez at 555'],
    {},
  ],
  [
    'more than was found',
    REDACTING,
    [BOTH, redacted('Call {NAME_1} at 555')],
    ['Call {NAME} at 555'],
    { redactionMismatch: true, redactionFallback: true },
  ],
  [
    'an entity that is not there',
    REDACTING,
    [found(entity('Ana', 'name', 0))],
    ['{REDACTED}'],
    { redactionFallback: true },
  ],
  [
    'no entities',
    'entity_redaction=all',
    [redacted('Call {NAME_2}')],
    ['Call {NAME}'],
    { redactionFallback: true },
  ],
  ['nothing in time', REDACTING, [], ['{REDACTED}'], { redactionFallback: true }],
])('redaction with %s', (_name, query, companions, texts, transforms) => {
  const segment = finished(query, companions);
  expect(segment?.turns.map(({ text }) => text)).toEqual(texts);
  expect(segment?.transforms).toEqual(transforms);
});

test('an entity follows its words into two turns and another spelling', () => {
  // The second entity runs from 6 to 16, across the change of speaker, and covers the first one.
  // It has to be split between the turns, and "Lopez" may be marked only once.
  const entities = found(entity('Lopez', 'surname'), entity('Ana) Lopez', 'name'));
  const turns = finished('entity_detection=all', [entities], SAID, { Ana: 'Anna' })?.turns ?? [];
  const marked = turns.map(({ text, entities = [] }) =>
    entities.map(({ start, end }) => text.slice(start, end)),
  );
  expect(marked).toEqual([['(Anna)'], ['Lopez']]);
});

// TEXT has one speaker, so the edit can replace the words. SAID has two, and an edit without
// speakers can't be divided between them, so the spoken words stay.
test.each([
  [TEXT, ['Call Anna.'], 'applied'],
  [SAID, ['Call (Anna)', 'Lopez at 555'], 'kept_verbatim'],
])('an edit of "%s"', (said, texts, edit) => {
  const edited: CompanionMessage = { type: 'edited_transcript', text: TEXT, editedText: ' Call Ana。' };
  const segment = finished('transcript_edit=x', [edited], said, { Ana: 'Anna' });
  expect(segment?.turns.map(({ text }) => text)).toEqual(texts);
  expect(segment?.transforms).toEqual({ edit });
});
