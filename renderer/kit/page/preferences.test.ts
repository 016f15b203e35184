import { expect, test } from 'vitest';
import { isBoolean } from '../../../main/base/values/whole-record.ts';
import { isHandOffChoice } from './preferences.ts';
import { parse } from './use-persisted.ts';

test('only what the preference knows counts as stored', () => {
  expect([null, 'true', '"true"', 'yes', ''].map((text) => parse(text, isBoolean))).toEqual([
    undefined,
    true,
    undefined,
    undefined,
    undefined,
  ]);
  const choices = ['noriva', 'tovra', 'acp:gemini', 'acp:', 'acp:Gemini', 'all', null];
  expect(choices.filter(isHandOffChoice)).toEqual(['noriva', 'tovra', 'acp:gemini']);
});
