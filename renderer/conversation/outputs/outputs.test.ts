/*
 * Checks how the files of a conversation are gathered from its turns, and which line describes a
 * single output. The first test builds three turns and compares paths, folders and version times;
 * the second runs a table of states and infos through the wording functions.
 */
import { expect, test } from 'vitest';
import type { AgentOutput } from '../../../main/conversation/files/agent-output.ts';
import type { OutputInfo } from '../../../main/files/output-info.ts';
import { anOutput, aTurn } from '../turn/turn.fixture.ts';
import { conversationFiles } from './conversation-files.ts';
import { outputMeta, outputStateLine, outputStatus } from './output-words.ts';

test('a conversation’s files: the newest first, with versions, and a folder where a name repeats', () => {
  // The same output stands in the first and the last turn, yet is expected with one version, dated
  // by the last. The two outputs at out/plan.md have different ids and count as two versions.
  const kept = anOutput('1', 'docs/notes.md');
  const turns = [
    aTurn({ startedAt: 'first', items: [kept, anOutput('2', 'out/plan.md')] }),
    aTurn({ items: [anOutput('3', 'gone.md')], undone: { files: 1 } }),
    aTurn({ finishedAt: 'last', items: [anOutput('4', 'out/plan.md'), anOutput('5', 'notes.md'), kept] }),
  ];
  const files = conversationFiles(turns.map((turn, place) => ({ kind: 'agent', id: `${place}`, turn })));
  // gone.md is absent because its turn was undone. The name notes.md occurs twice, so the one in
  // docs/ shows its folder, while the one at the top has none to show.
  expect(files.map(({ path, folder, versions }) => [path, folder, versions.map(({ at }) => at)])).toEqual([
    ['out/plan.md', undefined, ['last', 'first']],
    ['notes.md', undefined, ['last']],
    ['docs/notes.md', 'docs/', ['last']],
  ]);
});

test.for<[string, Partial<AgentOutput>, OutputInfo | undefined, string]>([
  ['a.png', {}, undefined, 'PNG · 2 KB'],
  ['a.py', { state: 'stored' }, { here: 'gone' }, 'Python · 2 KB'],
  ['a.key', { state: 'gone' }, { here: 'local' }, 'Keynote · 2 KB'],
  ['a.pdf', {}, { here: 'local', pages: 1 }, 'PDF · 1 page'],
  ['a.csv', {}, { here: 'local', rows: 1200 }, 'CSV · 1,200 rows'],
  ['a.constructor', {}, undefined, 'CONSTRUCTOR · 2 KB'],
  ['a.md', { state: 'pending' }, undefined, 'Uploading'],
  ['a.md', { state: 'pending' }, { here: 'gone' }, 'Moved or deleted'],
  ['a.mp4', { state: 'large', bytes: 2_097_152 }, undefined, 'On your computer · 2 MB'],
  ['a.mp4', { state: 'large', bytes: 2_202_010 }, undefined, 'On your computer · 2.1 MB'],
])('%s as %j, found %j, reads "%s"', ([path, fields, info, line]) => {
  const { output } = anOutput('id', path, fields);
  // A state line wins over the type and size, so the table covers both: only the 'ok' rows reach
  // `outputMeta`.
  expect(outputStateLine(output, outputStatus(output, info), 'row') ?? outputMeta(output, info)).toBe(line);
});
