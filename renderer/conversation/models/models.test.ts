/*
 * Checks the choice of model and effort together with the words for them, so each row runs from
 * the raw ids to the label on screen. The split of the model list and the rounding of token counts
 * are checked on their own.
 */
import { expect, test } from 'vitest';
import type { AgentModel } from '../../../main/agents/computer/agents-status.ts';
import { resolveEffort, splitModels, threadModel } from './model-choice.ts';
import { effortShown, threadModelLabel, tokenCount } from './model-words.ts';

const LARGE: AgentModel = {
  id: 'large',
  label: 'Large (new)',
  latest: true,
  efforts: ['low', 'high', 'ultra'],
};
const OLD = { id: 'old', label: '(old)' };
const OWN: AgentModel = { id: 'default', label: 'Its own choice', isDefault: true };
const MODELS = [OWN, LARGE, OLD];

// "unlisted" and "withdrawn" aren't in `MODELS`, so their ids serve as labels. With nothing chosen
// or resolved, the model flagged as default is taken, and its id keeps "(default)" off the label.
test.each([
  ['large', undefined, 'Large'],
  [undefined, 'large', 'Large (default)'],
  ['default', 'unlisted', 'unlisted (default)'],
  [undefined, undefined, 'Its own choice'],
  ['withdrawn', 'large', 'withdrawn'],
  ['old', undefined, '(old)'],
])('with %s chosen and %s resolved, the model reads %s', (chosen, resolved, label) => {
  expect(threadModelLabel(threadModel(MODELS, chosen, resolved))).toBe(label);
});

// "medium" isn't among the efforts of `LARGE`, so it is passed over wherever it stands; when
// nothing else is left, "Default" is shown.
test.each([
  ['high', 'low', undefined, 'High'],
  ['medium', 'low', 'high', 'Low'],
  [undefined, 'medium', 'high', 'High'],
  [undefined, 'medium', 'medium', 'Default'],
  ['ultra', undefined, undefined, 'Ultra'],
])('of the efforts %s, %s and %s, the first that is offered holds: %s', (chosen, ofThread, own, shown) => {
  const model = { ...LARGE, defaultEffort: own };
  expect(effortShown(model, resolveEffort(model, chosen, ofThread))).toBe(shown);
});

test('older models wait behind the latest, where there are any, and the agent’s own choice is never offered', () => {
  expect(splitModels(MODELS)).toEqual({ shown: [LARGE], more: [OLD] });
  expect(splitModels([OWN, OLD])).toEqual({ shown: [OLD], more: [] });
});

test('tokens are rounded half up', () => {
  // 1,250,000 is 12.5 hundred thousands, which rounds to 13 and reads "1.3M".
  const counts = [0, 999, 35_400, 999_499, 999_500, 1_250_000, 1_450_000];
  expect(counts.map(tokenCount)).toEqual(['0', '999', '35k', '999k', '1M', '1.3M', '1.5M']);
});
