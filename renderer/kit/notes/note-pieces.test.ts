/*
 * Checks how notes are cut into text, boards and a checklist, from the single row up to the whole
 * note. `statusRowFor` and `overviewStatsFor` are tested on their own first, since `piecesOf`
 * finds its boards by such rows and counts. The small builders below keep the expected pieces
 * readable, and the last test covers link definitions.
 */
import { expect, test } from 'vitest';
import { referencesOf } from './code-lines.ts';
import { type NotePiece, piecesOf } from './note-pieces.ts';
import { overviewStatsFor, statusRowFor } from './overview-board.ts';

// The last dot sets off the status, so "Tour · Harbour" stays whole as the name. A bold name
// counts as a row only when nothing follows it on its line.
test.each([
  ['● Ferry · Booked\nFor Monday', { tone: 'settled', name: 'Ferry', status: 'Booked', body: 'For Monday' }],
  ['◐ Tour · Harbour · Half', { tone: 'progress', name: 'Tour · Harbour', status: 'Half', body: '' }],
  ['**Ferry**', { tone: null, name: 'Ferry', status: '', body: '' }],
  ['○ Ferry', null],
  ['**Ferry** and tour', null],
])('reads the row "%s"', (block, row) => {
  expect(statusRowFor(block)).toEqual(row);
});

test('a line of counts has nothing else in it', () => {
  const counts = [
    { count: '3', label: 'decisions' },
    { count: '12', label: 'open points' },
  ];
  expect(overviewStatsFor('**3** decisions · **12** open points')).toEqual(counts);
  expect(overviewStatsFor('**3** decisions · and more')).toBeNull();
  // Even a trailing line feed is refused, so callers have to trim first.
  expect(overviewStatsFor('**3** decisions\n')).toBeNull();
});

const COUNTS = '**2** decisions';
const ROW = '● Ferry · Booked';
const BOLD = '**Ferry**\nBooked';
/**
 * The extra blank lines show that a gap between heading and list is allowed, and that the piece
 * keeps it unchanged.
 */
const TASKS = '## To do\n\n\n- [x] Ask Jonas';
const markdown = (text: string): NotePiece => ({ kind: 'markdown', text });
const board = (text: string): NotePiece => ({ kind: 'board', text });
const checklist = (text: string): NotePiece => ({ kind: 'checklist', text });
const text = (...paragraphs: string[]) => paragraphs.join('\n\n');

// Bold names alone stay text; they join a board below counts or a marked row. The checklist splits
// the note, and each side may then have one board, which is why the second `ROW` becomes a board
// there but not in "a second board". The second `TASKS` remains text because only the first list
// stands apart.
test.each<[string, string, NotePiece[]]>([
  [
    'rows between text',
    text('Hello', ROW, BOLD, 'Bye'),
    [markdown('Hello'), board(text(ROW, BOLD)), markdown('Bye')],
  ],
  ['counts and names', text('Hello', COUNTS, BOLD), [markdown('Hello'), board(text(COUNTS, BOLD))]],
  ['names without counts', text('Hello', BOLD), [markdown(text('Hello', BOLD))]],
  ['a row with two more lines', `${ROW}\nOne\nTwo`, [markdown(`${ROW}\nOne\nTwo`)]],
  ['a row above a heading', `${ROW}\n# One`, [markdown(`${ROW}\n# One`)]],
  ['a row in code', text('```', ROW, '```'), [markdown(text('```', ROW, '```'))]],
  ['a second board', text(ROW, 'And', ROW), [board(ROW), markdown(text('And', ROW))]],
  [
    'a checklist between boards',
    text(ROW, TASKS, '## Later', ROW, TASKS),
    [board(ROW), checklist(TASKS), markdown('## Later'), board(ROW), markdown(TASKS)],
  ],
  ['a heading too low', '### To do\n- [x] Ask', [markdown('### To do\n- [x] Ask')]],
  ['a tick in capitals', '## To do\n- [X] Ask', [markdown('## To do\n- [X] Ask')]],
  ['a heading in code', '```\n## To do\n- [ ] Ask\n```', [markdown('```\n## To do\n- [ ] Ask\n```')]],
  ['nothing but blank lines', '\n \n\n', []],
])('%s', (_, content, pieces) => {
  expect(piecesOf(content)).toEqual(pieces);
});

test('a definition is found wherever it stands, by its label', () => {
  const href = 'https://example.com/';
  // Only the values are compared, because markdown-it normalizes the labels that it uses as keys.
  expect(Object.values(referencesOf(`[a]\n\n[a]: ${href} "Title"`))).toEqual([{ href, title: 'Title' }]);
});
