import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { folderWith } from '../folder.fixture.ts';
import { createSummaries } from './summaries.ts';

const MIB = 1024 * 1024;

test.each([
  ['a.md', '---\ntitle: x\n---\r\n# **Weekly** report', { line: 'Weekly report' }],
  ['a.md', '---\ntitle: x\n---\n####### x', { line: 'title: x' }],
  ['a.md', `## ${'x'.repeat(200)}`, { line: 'x'.repeat(120) }],
  ['a.md', '\n***', {}],
  ['a.csv', '"name";"age"\r\na;1\n \t\r\nb;2\n c;3\n\n', { line: 'name, age', rows: 3 }],
  ['a.csv', ','.repeat(500), { line: ', '.repeat(60), rows: 0 }],
  ['a.csv', '\na,b', {}],
  ['a.csv', 'a\n'.repeat(2 * MIB + 1), {}],
  ['a.pdf', '<</Type /Pages /Count 5>> <</Type /Pages /Kids [3 0 R] /Count 12>>', { pages: 12 }],
  ['a.pdf', '<</Count 90>><</Count 7/Type/Pages', { pages: 7 }],
  ['a.pdf', '/Type /Pages >> /Count 9 /Type /PagesX', {}],
  ['a.html', '<TITLE lang=en>A &amp;lt;\n B &nbsp;<</title>', { line: 'A &lt; B &nbsp;<' }],
  ['a.html', '<title> </title><h1>Report<b>Q3</b> &lt;i&gt;</h1>', { line: 'Report Q3 <i>' }],
  ['a.html', `${' '.repeat(65_536)}<title>Late</title>`, {}],
  ['a.html', '<title>Never closed', {}],
  ['a.ts', '# no heading', {}],
  // A pattern that looks ahead from each of these would take the better part of an hour.
  ['a.pdf', '/Type/Pages'.repeat(700_000), {}],
])('%s, case %#', async (name, content, summary) => {
  const real = join(folderWith({ [name]: content }), name);
  const file = { real, size: content.length, modifiedMs: 1 };
  expect(await createSummaries().peek({ id: 'out', name, mime: '' }, file)).toStrictEqual(summary);
});

test('a file is read again only when it has changed', async () => {
  const real = join(folderWith({ 'a.md': 'One' }), 'a.md');
  const { peek } = createSummaries();
  const lineAt = async (modifiedMs: number) =>
    (await peek({ id: 'out', name: 'a.md', mime: '' }, { real, size: 3, modifiedMs })).line;
  await lineAt(1);
  writeFileSync(real, 'Two');
  expect([await lineAt(1), await lineAt(2)]).toEqual(['One', 'Two']);
});
