import { expect, test } from 'vitest';
import { asked, minute, turned } from '../events/log.fixture.ts';
import { buildMessages } from '../message-list/message-list.ts';
import {
  conversationAttachments,
  conversationOutputs,
  isEarlierVersion,
  outputKind,
} from './conversation-files.ts';
import { fileKind, hasThumbnail, typeName } from './file-kinds.ts';
import { viewerFor } from './viewers.ts';

test.each([
  ['clip.mp4', 'audio/mp4', 'audio', 'audio', 'audio'],
  ['clip.mov', 'audio/mp4', 'video', 'video', 'video'],
  ['data.json', '', 'code', 'json', 'code'],
  ['page.htm', '', 'code', 'html', 'html'],
  ['notes.txt', '', 'default', 'text', 'code'],
  ['README', 'text/plain; charset=utf-8', 'default', 'markdown', 'markdown'],
  ['server', 'text/x-log', 'default', 'text', 'code'],
  ['server', '', 'default', 'external', 'other'],
  ['report.docx', '', 'document', 'docx', 'other'],
  ['data.tsv', '', 'spreadsheet', 'sheet', 'csv'],
  ['table', 'text/csv', 'spreadsheet', 'sheet', 'csv'],
  ['book.xlsx', '', 'spreadsheet', 'sheet', 'other'],
  ['Folder.pdf', 'inode/directory', 'folder', 'pdf', 'pdf'],
  ['photo.HEIC', '', 'image', 'external', 'other'],
  ['x.pdf/archive', 'application/ZIP ', 'default', 'zip', 'other'],
  ['a.toString', 'image/svg+xml', 'image', 'image', 'image'],
])('%s of type “%s” is a %s, opens as %s and counts as %s', (name, mime, kind, viewer, output) => {
  expect([fileKind(name, mime), viewerFor(name, mime), outputKind({ name, mime })]).toEqual([
    kind,
    viewer,
    output,
  ]);
});

test('a file’s type is told by the name that carries one', () => {
  expect(typeName({ name: 'Q3 plan', storedName: 'q3-plan.pdf' })).toBe('q3-plan.pdf');
  expect(typeName({ name: 'scan.pdf', storedName: 'other.txt' })).toBe('scan.pdf');
  expect(['deck.key', 'sheet.numbers', 'movie.mp4', 'a.png'].map((name) => hasThumbnail(name))).toEqual([
    true,
    true,
    false,
    true,
  ]);
});

test('a conversation’s files are what its turns made, newest first, and what its messages brought', () => {
  const output = (end: string, path: string) => ({
    id: `f${end}`,
    type: 'output',
    status: 'completed',
    output: {
      id: `out_${end.repeat(22)}`,
      name: path,
      mime: '',
      bytes: 1,
      source: 'codex',
      origin: 'created',
      path,
      sha256: '',
    },
  });
  const file = (id: string) => ({ id, name: id, mime: 'text/plain', bytes: 1 });
  const steered = {
    id: 's',
    type: 'notice',
    status: 'completed',
    notice: { code: 'steered', text: '', message: { messageId: 'm', attachments: [file('later')] } },
  };
  const messages = buildMessages(
    [
      asked('a', minute(0), { attachments: [file('first')] }),
      turned('a', minute(1), { items: [output('a', 'plan.md'), output('b', 'old.md'), steered] }),
      turned('b', minute(2), {
        items: [output('c', 'gone.md')],
        undone: { files: 1 },
        finishedAt: minute(2),
      }),
      turned('c', minute(3), { items: [output('d', 'plan.md')], finishedAt: minute(3) }),
    ],
    [],
    'codex',
  );
  const outputs = conversationOutputs(messages);
  expect(outputs.map((each) => [each.name, isEarlierVersion(outputs, each)])).toEqual([
    ['plan.md', false],
    ['plan.md', true],
    ['old.md', false],
  ]);
  expect(conversationAttachments(messages).map(({ id }) => id)).toEqual(['first', 'later']);
});
