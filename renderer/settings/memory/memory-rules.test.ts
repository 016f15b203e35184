/*
 * Checks the rules for memory texts that need neither bridge nor screen: how a text is split into
 * fields and put together again, how a changed passage is found in a newer version, and what the
 * export says. Fields are facts, which have a key from their mark, or the prose between them.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import type { MemoryPart } from '../../../main/library/settings/ai-memory.ts';
import { buildMemoryExport, hasMemoryToExport } from './memory-export.ts';
import { rebaseMemoryDraft } from './memory-parts.ts';
import { memoryFields, visibleMemory, withTyped } from './memory-text.ts';

/**
 * The place counts all fields, prose included.
 */
const typeInto = (content: string, place: number, text: string) =>
  withTyped(memoryFields(content), new Map([[place, text]]));
const mark = (key: string) => `<!-- noriva:key ${key} -->`;

// Facts are expected as key=value and prose as its raw text, so a line that only resembles a fact
// shows up whole, with its mark.
test.each([
  ['a fact between prose', `Boats\n\n- Cormoran ${mark('a')}\nEnd`, ['Boats\n\n', 'a=Cormoran', 'End']],
  ['an indented star', `  *  Blue ${mark('b')} `, ['b=Blue']],
  ['a mark in the words', `- Says ${mark('a')} ${mark('b')}`, [`b=Says ${mark('a')}`]],
  ['no words, two blanks', `-  ${mark('a')}`, ['a=']],
  ['no words, one blank', `- ${mark('a')}`, [`- ${mark('a')}`]],
  ['a carriage return', `- Blue ${mark('a')}\r\n`, [`- Blue ${mark('a')}\r\n`]],
  ['no blank before the mark', `- Blue${mark('a')}`, [`- Blue${mark('a')}`]],
  [
    'a block of code, closed by a longer fence',
    `\`\`\`js\n- A ${mark('a')}\n~~~\n\`\`\`\`\n- B ${mark('b')}`,
    [`\`\`\`js\n- A ${mark('a')}\n~~~\n\`\`\`\`\n`, 'b=B'],
  ],
  ['code within a line', `\`\`\` a\`b\n- B ${mark('b')}`, ['``` a`b\n', 'b=B']],
  ['nothing', '', ['']],
])('reads %s', (_, content, fields) => {
  expect(memoryFields(content).map(({ key, value }) => (key ? `${key}=${value}` : value))).toEqual(fields);
});

test('gives any text back as it was, also one of blanks only', () => {
  // Pieces that join into near misses: fences of either kind, bullets without words, and a comment
  // that is never closed.
  const piece = fc.constantFrom('- ', '* ', ' ', '\t', '\n', '\r', 'word', mark('k'), '```', '~~~~', '<!-- ');
  fc.assert(
    fc.property(
      fc.array(piece).map((pieces) => pieces.join('')),
      (content) => {
        const fields = memoryFields(content);
        expect(fields.map(({ prefix, value, suffix }) => prefix + value + suffix).join('')).toBe(content);
      },
    ),
  );
  // Long enough that a pattern which backtracks over blanks would show as a very slow test.
  const blanks = ' '.repeat(40_000);
  expect(visibleMemory(`- ${blanks}x${blanks}`)).toBe(`- ${blanks}x${blanks}`);
  expect(typeInto(`- A ${mark('a')}`, 0, `a${blanks}b`)).toBe(`- a${blanks}b ${mark('a')}`);
});

test('a fact keeps its mark and its line, and takes both along', () => {
  const content = `* A ${mark('a')}\n- B ${mark('b')}\n`;
  // A line break would part the fact from its mark, so blanks around one shrink to a single blank.
  // Blanks without a line break stay, as the 40,000 above do.
  expect(typeInto(content, 0, 'One \n\n two')).toBe(`* One two ${mark('a')}\n- B ${mark('b')}\n`);
  // Left without words, the fact goes with its mark and its line break.
  expect(typeInto(content, 0, ' \n')).toBe(`- B ${mark('b')}\n`);
  expect(visibleMemory(content)).toBe('- A\n- B\n');
});

const part = (content: string, id?: string): MemoryPart =>
  id
    ? { content, source: { kind: 'session', id, title: `Title of ${id}`, observedAt: '2026-03-04T10:00Z' } }
    : { content };

test('a change finds its passage in a newer version, or says that it is gone', () => {
  const newer = [part('new'), part('old', 'a'), part('old'), part('old')];
  const contents = (parts?: MemoryPart[]) =>
    parts?.map(({ content, source }) => content + (source?.id ?? ''));
  // Of two equal passages without a source only the first changes. The one from session a has the
  // same words but another source, so it is passed over.
  expect(contents(rebaseMemoryDraft(newer, part('old'), 'mine'))).toEqual(['new', 'olda', 'mine', 'old']);
  expect(contents(rebaseMemoryDraft(newer, part('old', 'a'), 'mine'))?.[1]).toBe('minea');
  expect(contents(rebaseMemoryDraft(newer, part('old', 'a'), ' '))).toEqual(['new', 'old', 'old']);
  expect(rebaseMemoryDraft(newer, part('other'), 'mine')).toBeUndefined();
  expect(rebaseMemoryDraft(newer, undefined, 'mine')).toHaveLength(5);
  expect(rebaseMemoryDraft(newer, undefined, ' ')).toHaveLength(4);
});

test('the export names what it mentions, dates what is recent, and leaves out what is empty', () => {
  // Only session a is the source of a passage, so it alone has a title. Session b and file f get
  // general words.
  const page = {
    about: [part(`- Sails ${mark('a')}\n`), part(' ')],
    recent: [part('Met at @[session:a], see @[file:f] and @[session:b] for @[todo:t].', 'a')],
    updates: [{ key: 'u', ...part('Said yes', 'a') }],
  };
  const instructions = { chat: ' Be short.\n', summary: '' };
  expect(
    buildMemoryExport(page, instructions, new Date('2026-10-05T23:30:00-04:00')),
  ).toBe(`# What Noriva knows about me
Exported from Noriva on 2026-10-06.

## Instructions

### Chat
Be short.

## About me

- Sails

## Recent context

[2026-03-04] Met at “Title of a”, see a file and a past session for @[todo:t].
Source: Title of a

### New from recent conversations

[2026-03-04] Said yes
Source: Title of a
`);
  const nothing = { about: [part(' ')], recent: [], updates: [] };
  expect(hasMemoryToExport(nothing, { chat: '', summary: ' ' })).toBe(false);
  expect(hasMemoryToExport(page, { chat: '', summary: '' })).toBe(true);
});
