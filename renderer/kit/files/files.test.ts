import { expect, test } from 'vitest';
import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import { fileKindOf, kindLabel, nameParts } from './file-kind.ts';
import { type FileSort, imageNeighbours, sortFiles, toggleSort } from './file-list.ts';
import { outputNamed } from './output-named.ts';

test.each([
  [{ name: 'Report', storedName: 'report.docx' }, 'document', 'Document', 'Report', '.docx'],
  [{ name: 'Report.DOCX', storedName: 'report.docx' }, 'document', 'Document', 'Report', '.docx'],
  [{ name: 'notes.md', mimeType: 'text/markdown' }, 'document', 'Note', 'notes', '.md'],
  [{ name: 'notes.md' }, 'document', 'Document', 'notes', '.md'],
  [{ name: 'archive.tar.gz', mimeType: 'application/gzip' }, 'default', 'File', 'archive.tar', '.gz'],
  [{ name: 'a.thirteenchars' }, 'default', 'File', 'a.thirteenchars', ''],
])('%o is a %s', (file, kind, label, base, extension) => {
  expect(fileKindOf(file)).toBe(kind);
  expect(kindLabel(file)).toBe(label);
  expect(nameParts(file)).toEqual({ base, extension });
});

const FILES: LibraryFile[] = [
  { id: 'track 10', name: 'Track 10.mp3', size: 5, updatedAt: '2026-01-02T00:00:00Z' },
  { id: 'plan', name: 'plan.pdf', updatedAt: '2026-01-03T00:00:00Z' },
  { id: 'track 2', name: 'track 2.mp3', size: 9 },
  { id: 'map', name: 'map.png', size: 7, updatedAt: 'lately' },
];

test.each<[FileSort['key'], FileSort['direction'], string[]]>([
  ['name', 'asc', ['map', 'plan', 'track 2', 'track 10']],
  ['kind', 'desc', ['plan', 'map', 'track 2', 'track 10']],
  ['size', 'asc', ['track 10', 'map', 'track 2', 'plan']],
  ['size', 'desc', ['track 2', 'map', 'track 10', 'plan']],
  ['modified', 'desc', ['plan', 'track 10', 'track 2', 'map']],
])('sorts by %s, %s', (key, direction, ids) => {
  expect(sortFiles(FILES, { key, direction }).map(({ id }) => id)).toEqual(ids);
});

test('a column chosen anew begins with what one looks for first', () => {
  const byName = toggleSort({ key: 'size', direction: 'asc' }, 'name');
  expect(byName).toEqual({ key: 'name', direction: 'asc' });
  expect(toggleSort(byName, 'name')).toEqual({ key: 'name', direction: 'desc' });
  expect(toggleSort(byName, 'modified')).toEqual({ key: 'modified', direction: 'desc' });
});

test('steps from picture to picture', () => {
  const images = ['a', 'b', 'c'].map((id) => ({ id, name: `${id}.png` }));
  const list = [images[0], { id: 'pdf', name: 'd.pdf' }, images[1], images[2]].filter(
    (file) => file !== undefined,
  );
  expect(imageNeighbours(list, 'b')).toEqual({ previous: images[0], next: images[2], position: 2, total: 3 });
  expect(imageNeighbours(list, 'a').previous).toBeUndefined();
  expect(imageNeighbours(list, 'pdf')).toEqual({ position: 0, total: 3 });
});

test.each([
  ['./out/report.csv', 'report'],
  ['report.csv', 'report'],
  ['/home/mika/project/out/report.csv', 'report'],
  ['port.csv', undefined],
  ['src/', undefined],
  [' ', undefined],
])('"%s" names the output %s', (code, id) => {
  const outputs = [
    { id: 'src', path: 'src' },
    { id: 'report', path: 'out/report.csv' },
  ];
  expect(outputNamed(code, outputs)?.id).toBe(id);
});
