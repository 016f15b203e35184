import { afterEach, expect, test } from 'vitest';
import { forgetOwnDrafts, ownDraftOf, saveOwnDraft } from './own-drafts.ts';
import { asMarkdown, ownTextOf } from './own-text.ts';

afterEach(forgetOwnDrafts);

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

test('what could not be saved stays, unless newer words have taken its place', async () => {
  const offline = () => Promise.reject(new Error('Offline'));
  const save = (text: string, by: () => Promise<void>) => saveOwnDraft('session', { text, over: '' }, by);
  await save('One', offline);
  expect(ownDraftOf('session')).toMatchObject({ text: 'One', state: 'failed' });
  const older = save('Two', offline);
  await Promise.all([older, save('Three', async () => {})]);
  expect(ownDraftOf('session')).toMatchObject({ text: 'Three', state: 'saved' });

  const late = save('Of another account', offline);
  forgetOwnDrafts();
  await late;
  expect(ownDraftOf('session')).toBeUndefined();
});
