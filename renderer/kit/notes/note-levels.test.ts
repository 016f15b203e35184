/*
 * Checks how a note with level markers is divided, read at a level and stripped, and how the
 * reader's own notes are kept apart. Most cases build a note with `lines` and compare the
 * resulting text exactly, so blank lines matter. `shown` gives the texts for brief, standard and
 * full, in that order.
 */
import { expect, test } from 'vitest';
import {
  availableNoteLevels,
  markers,
  NOTE_LEVELS,
  noteAtLevel,
  parseLeveledNote,
  stripLevelMarkers,
  summaryAsShown,
} from './note-levels.ts';
import { aroundOwnNotes, splitYourNotes } from './own-notes.ts';

const lines = (...text: string[]) => text.join('\n');
const shown = (note: string) => NOTE_LEVELS.map((level) => summaryAsShown(note, level));

test('each level shows its sections, under the beginning that all share', () => {
  // The letters name the levels: "sf" shows B at standard and full, but not at brief.
  const note = lines('P', '<!--v:bsf-->', 'A', '<!--v:sf-->', '', 'B', '', '<!--v:f-->', 'C');
  expect(shown(note)).toEqual(['P\n\nA', 'P\n\nA\n\nB', 'P\n\nA\n\nB\n\nC']);
  expect(availableNoteLevels(parseLeveledNote(note))).toEqual(['brief', 'standard', 'full']);
  // Carriage returns must not hide a marker, and trimming removes those left around the sections.
  expect(noteAtLevel(parseLeveledNote(note.replaceAll('\n', '\r\n')), 'brief')).toBe('P\n\nA');
});

test('levels that read alike are offered once, and a note of one level not at all', () => {
  const two = lines('<!--v:bsf-->', 'A', '<!--v:sf-->', 'B');
  expect(availableNoteLevels(parseLeveledNote(two))).toEqual(['brief', 'standard']);
  // Standard and full read alike, so only the lower is offered, and asking for full resolves to
  // it.
  expect(shown(two)).toEqual(['A', 'A\n\nB', 'A\n\nB']);
  const one = lines('P', '<!--v:bsf-->', 'A');
  expect(availableNoteLevels(parseLeveledNote(one))).toEqual([]);
  // With no levels to choose from, the note only loses its markers. P and A therefore stay one
  // line feed apart instead of being joined by a blank line.
  expect(shown(one)).toEqual(['P\nA', 'P\nA', 'P\nA']);
});

// The number is how many markers count. A fence closes only on its own character, at least as long
// as the opening run: four backticks outlast three and end at five.
test.each([
  ['with a blank before it', [' <!--v:b-->'], 0],
  ['with words after it', ['<!--v:b--> here'], 0],
  ['with blanks after it', ['<!--v:b--> \t'], 1],
  ['in code that a shorter fence does not end', ['````', '```', '<!--v:b-->', '`````', '<!--v:f-->'], 1],
  ['in code between tildes', ['~~~ js', '```', '<!--v:b-->', '~~~', '<!--v:f-->'], 1],
  ['after backticks that open no code', ['```a`b', '<!--v:b-->'], 1],
  ['in code that never ends', ['```', '<!--v:b-->'], 0],
])('a marker %s', (_, text, found) => {
  const note = lines(...text);
  expect(markers(note)).toHaveLength(found);
  // A marker goes together with its line, while text that merely resembles one stays.
  expect(stripLevelMarkers(note).split('\n').filter(Boolean)).toHaveLength(text.length - found);
});

const OPEN = '<!-- noriva:your-notes -->';
const CLOSE = '<!-- /noriva:your-notes -->';

// Without a closing marker after the opening one there are no own notes: the words stay in
// `before` and only the markers vanish.
test.each([
  [
    [OPEN, '## Mine', 'Ask Jonas.', CLOSE, 'After'],
    { before: 'Before', own: '## Mine\nAsk Jonas.', after: 'After' },
  ],
  [['<!--NORIVA:YOUR-NOTES-->', 'Mine', CLOSE], { before: 'Before', own: 'Mine', after: '' }],
  [[OPEN, ' ', CLOSE, 'After'], { before: 'Before', after: 'After' }],
  [[OPEN, 'Mine'], { before: 'Before\nMine', after: '' }],
  [[CLOSE, 'Mine', OPEN], { before: 'Before\nMine', after: '' }],
])('finds the own words of %o', (text, parts) => {
  const note = lines('Before', ...text);
  expect(splitYourNotes(note)).toEqual(parts);
  expect(stripLevelMarkers(note)).not.toMatch(/your-notes/i);
});

// Without a closing marker nothing is protected, so the "a" below the opening marker changes too.
test.each([
  [lines('a', OPEN, 'a', CLOSE, 'a'), lines('b', OPEN, 'a', CLOSE, 'b')],
  [lines('a', OPEN, 'a'), lines('b', OPEN, 'b')],
])('changes %j around the own words alone', (note, changed) => {
  expect(aroundOwnNotes(note, (text) => text.replaceAll(/^a$/gm, 'b'))).toBe(changed);
});
