import { expect, test } from 'vitest';
import { plusEntries } from './plus-entries.ts';
import { type PlusView, plusGroups } from './plus-groups.ts';

const named = (...titles: string[]) => titles.map((title) => ({ id: title, title, name: title }));
const sessions = named('Design review', 'upload:1', 'Lunch', 'Review of the design', 'Call').map(
  (session, at) => ({
    ...session,
    createdAt: new Date(2020, 0, at < 3 ? 2 : 1).toISOString(),
  }),
);
const entries = plusEntries(named('a', 'b', 'c'), sessions, named('f'));
const tenTodos = [...'a123456789'].map((id) => ({ kind: 'todo', id }) as const);
const hit = (targetId: string, kind: 'session' | 'chat' = 'session') => ({ kind, targetId, snippet: '…' });
const SESSIONS = ['Design review', 'Lunch', 'Review of the design'];

test.each<[string, Partial<PlusView>, string[][]]>([
  [
    'three of each kind',
    {},
    [
      ['Mention', 'Files and images on this computer…'],
      ['a', 'b', 'c'],
      [...SESSIONS, 'All 4 sessions'],
      ['f'],
    ],
  ],
  [
    'one kind by day',
    { focused: 'session' },
    [
      ['Design review', 'Lunch'],
      ['Review of the design', 'Call'],
    ],
  ],
  [
    'titles, then contents',
    {
      words: ['review', 'design'],
      hits: [hit('Call'), hit('Design review'), hit('gone'), hit('Lunch', 'chat')],
    },
    [['Design review', 'Review of the design', 'Call…']],
  ],
  [
    'no more than fits',
    { held: tenTodos, filesFull: true, canMention: false },
    [
      ['(Files and images on this computer…)'],
      ['✓a', '(b)', '(c)'],
      [...SESSIONS, 'All 4 sessions'],
      ['(f)'],
    ],
  ],
])('the plus menu lists %s', (_, view, listed) => {
  const groups = plusGroups({
    entries,
    words: [],
    hits: [],
    held: [],
    filesFull: false,
    canMention: true,
    ...view,
  });
  const shown = groups.map(({ rows }) =>
    rows.map(({ title, snippet = '', ticked, disabled }) =>
      disabled ? `(${title})` : `${ticked ? '✓' : ''}${title}${snippet}`,
    ),
  );
  expect(shown).toEqual(listed);
});
