import { expect, it } from 'vitest';
import { pillMark } from '../../composer/draft/pill-marks.ts';
import {
  norivaCommand,
  slashCommand,
  slashCommands,
  slashMatches,
  slashQuery,
  withNoriva,
  withoutCommand,
} from './slash-commands.ts';

const declared = ['review-code', 'compact', 'cost', 'undo'].map((name) => ({ name }));
const actions = { model: () => {}, new: () => {} };

it.each([
  ['/', 'model new review-code compact cost'],
  ['/CO', 'compact cost review-code'],
  ['/undo', ''],
  ['/cost ', undefined],
  ['a /', undefined],
])('offers for %j', (typed, names) => {
  const query = slashQuery(typed);
  const matches = query === undefined ? undefined : slashMatches(withNoriva(actions, declared), query);
  expect(matches?.map(({ name }) => name).join(' ')).toBe(names);
});

it.each([
  [' /model is slow', 'model', undefined],
  ['/Model', undefined, undefined],
  ['/undo that ', undefined, '/undo that'],
  ['/costs', undefined, undefined],
])('runs %j itself, or hands it to the agent', (words, own, handed) => {
  expect([norivaCommand(words, actions), slashCommand(words, declared)?.text]).toEqual([own, handed]);
});

it('leaves the words and pills behind a command in the draft', () => {
  const pill = pillMark('strip-1');
  const drafts = ['/new fix the a/b page', `${pill} /model`, `/new${pill} go`, ' /mcp '];
  expect(drafts.map(withoutCommand)).toEqual(['fix the a/b page', `${pill} `, `${pill} go`, '']);
});

it('assumes "compact" only of a built-in agent that has declared nothing', () => {
  const lists = [
    slashCommands(undefined, 'codex'),
    slashCommands([], 'codex'),
    slashCommands(undefined, 'acp:own'),
  ];
  expect(lists.map(({ length }) => length)).toEqual([1, 0, 0]);
});
