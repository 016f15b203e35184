import { expect, test } from 'vitest';
import { asMarkdown, ownTextOf } from './own-text.ts';

test.each([
  ['## Mine\n\n\nAsk Jonas.\n', { heading: '## Mine', text: 'Ask Jonas.' }],
  ['Ask Jonas.', { heading: '', text: 'Ask Jonas.' }],
  ['Ask Jonas.\n# Later', { heading: '', text: 'Ask Jonas.\n# Later' }],
])('%j', (block, parts) => {
  expect(ownTextOf(block)).toEqual(parts);
});

test.each([
  [
    '> Ship it. Jonas · 6:33 AM\nToo early.\n- Ask Priya\n',
    '> Ship it. Jonas · 6:33 AM\n\nToo early.\n- Ask Priya\n',
  ],
  ['> One\n>\n> Two\n> Noriva · 6:34 AM\n\nMine\n', undefined],
  ['5 > 3\nstill', undefined],
  ['```\n> npm start\nready\n```\n', undefined],
  ['> One\n    Mine\n', undefined],
])('a quote ends where its marks do: %j', (typed, shown = typed) => {
  expect(asMarkdown(typed)).toBe(shown);
});
