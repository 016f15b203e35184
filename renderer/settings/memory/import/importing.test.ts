/*
 * Tests the import against a fake bridge: recognising the request, failed sorting, resumed
 * additions, the user's choices and the splitting into portions. The cases drive the real store
 * through type, sort and add, and then check its state or the portions that the bridge received.
 */
import { expect, test } from 'vitest';
import type { ImportAddResult, ImportLines } from '../../../../main/library/settings/ai-memory.ts';
import { type Answers, fakeBridge } from '../../../kit/page.fixture.ts';
import { IMPORT_REQUEST, isImportRequest, looksCutOff } from './import-answer.ts';
import { createImporting } from './importing.ts';

const found = { about: ['Sails'], instructions: ['Be short'], vocabulary: ['Cormoran'] };
/**
 * Answers as if the whole portion had arrived: each list that isn't empty counts as added, and
 * each word comes back as a term.
 */
const all = (lines: ImportLines): ImportAddResult => ({
  about: lines.about.length > 0,
  instructions: lines.instructions.length > 0,
  skippedInstructions: [],
  terms: lines.vocabulary,
  skipped: 0,
});

/**
 * Brings an importing to the point after sorting, which is the review unless a case makes the
 * preview fail. The given answers are spread last, so they replace the defaults.
 */
async function review(lines: Partial<ImportLines>, answers: Answers = {}) {
  const { api, callsOf } = fakeBridge({
    'account.memory.previewImport': () => ({
      ok: true,
      value: { about: [], instructions: [], vocabulary: [], ...lines, skippedDuplicates: 0, skippedOther: 0 },
    }),
    'account.memory.addImported': all,
    ...answers,
  });
  const importing = createImporting(api);
  importing.type('an answer');
  await importing.sort();
  const added = () => callsOf('account.memory.addImported').map(([sent]) => sent as ImportLines);
  return { importing, added, state: importing.state.get };
}

test('knows its own request, and an answer without an end', () => {
  // Six lines of text or headings and two more would not do: the three blank separators count too,
  // which makes five lines with words and three without.
  expect(IMPORT_REQUEST.split('\n')).toHaveLength(8);
  expect(isImportRequest(`You said: ${IMPORT_REQUEST}`)).toBe(true);
  expect(looksCutOff('- Sails\nEND OF LIST', 'claude')).toBe(false);
  expect([looksCutOff('- Sails', 'claude'), looksCutOff('- Sails', 'other')]).toEqual([true, false]);
});

test.each([
  [() => ({ ok: false, code: 'HTTP_403' }), /^Reading the answer uses AI/],
  [() => ({ ok: false, code: 'HTTP_500' }), /^Couldn’t read the answer/],
  [() => Promise.reject(new Error('Invalid text.')), /^Couldn’t read the answer/],
  [() => ({ ok: true, value: { about: ['Sails'] } }), /^Couldn’t read the answer/],
])('an answer that could not be sorted stays, with the reason', async (answer, problem) => {
  // The last case reports success but lacks two of the lists. Splitting them into lines throws
  // inside the promise chain, so it ends in the same message as a failed call.
  const { state } = await review({}, { 'account.memory.previewImport': answer });
  expect(state()).toMatchObject({
    step: 'paste',
    answer: 'an answer',
    problem: expect.stringMatching(problem),
  });
});

test('an addition that failed goes on where it stopped', async () => {
  // The first attempt lands the fact and the rule but no word, although it also reports a failure.
  // The second throws and lands nothing. The third takes the word and counts one as refused.
  const results: (ImportAddResult | Error)[] = [
    { ...all({ ...found, vocabulary: [] }), failure: 'unavailable', skippedInstructions: ['Be short'] },
    new Error('Offline'),
    { ...all({ about: [], instructions: [], vocabulary: ['Cormoran'] }), skipped: 1 },
  ];
  const { importing, added, state } = await review(found, {
    'account.memory.addImported': () => {
      const result = results.shift();
      if (result instanceof Error) throw result;
      return result;
    },
  });
  for (const step of ['review', 'review', 'done']) {
    await importing.add();
    expect(state().step).toBe(step);
  }
  // What landed is recorded before the failure is looked at, so the second and third attempts send
  // the word alone. The refused rule isn't sent again either.
  const rest = { about: [], instructions: [], vocabulary: ['Cormoran'] };
  expect(added()).toEqual([found, rest, rest]);
  expect(state().landed).toMatchObject({ refusedWords: 1, leftRules: ['Be short'] });
});

test('only what is ticked is added, and nothing at all is added too', async () => {
  const { importing, added, state } = await review(found);
  importing.tick(false, 'Sails');
  importing.takeWords(false);
  await importing.add();
  // The rule is the only thing left, so one portion goes out with the other two lists empty.
  expect(added()).toEqual([{ about: [], instructions: ['Be short'], vocabulary: [] }]);
  expect(state().step).toBe('done');
});

test('a memory of any size arrives whole, in portions that the core takes', async () => {
  const facts = Array.from({ length: 1200 }, (_, place) => `Fact ${place}`);
  // 9000 times five characters, less the last blank, is 44,999: more than one line and more than
  // one passage can hold, so it has to be spread over several requests.
  const long = 'word '.repeat(9000).trim();
  const { importing, added } = await review({
    about: [' ', long, ...facts],
    // Only the first of its words ends with a blank.
    instructions: [`Claude ${'は短く'.repeat(1500)}`],
    vocabulary: ['x'.repeat(5000)],
  });
  await importing.add();
  const sent = added();
  for (const { about, vocabulary } of sent) {
    expect(about.length).toBeLessThanOrEqual(500);
    expect(about.map((line) => `- ${line}`).join('\n').length).toBeLessThanOrEqual(40_000);
    for (const line of [...about, ...vocabulary]) expect(line.length).toBeLessThanOrEqual(4000);
  }
  // Splitting drops the blank between two lines, so joining with blanks must give the text back
  // unchanged. The entry that is just a blank disappears.
  expect(sent.flatMap(({ about }) => about).join(' ')).toBe([long, ...facts].join(' '));
  // Seven characters and 1500 times three make 4507, cut into 4000 and 507. Going back to the only
  // blank would have left a first line of a few letters.
  expect(sent.flatMap(({ instructions }) => instructions).map(({ length }) => length)).toEqual([4000, 507]);
});
