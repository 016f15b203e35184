import { expect, test } from 'vitest';
import { connectorBrands } from './connector-brands.ts';

const CATALOG = ['notion', 'google', 'google_drive', 'Linear'].map((slug) => ({ slug }));

test.each([
  ['a slug, whatever the order given', ['google', 'notion'], [], ['notion', 'google']],
  ['a tool by the beginning of its name', [], ['NOTION_SEARCH'], ['notion']],
  ['a tool whose name two slugs begin, by the longer', [], ['GOOGLE_DRIVE_FIND'], ['google_drive']],
  ['a tool that no slug begins, by nothing', [], ['NOTIONAL_SEARCH', 'notion_search', 'NOTION'], []],
  ['the same connector twice, once', ['Linear'], ['LINEAR_LIST'], ['Linear']],
])('finds %s', (_, slugs, tools, found) => {
  expect(connectorBrands(CATALOG, slugs, tools).map(({ slug }) => slug)).toEqual(found);
});

test('a tool that two slugs of one length begin is of neither', () => {
  expect(connectorBrands([{ slug: 'acme' }, { slug: 'ACME' }], [], ['ACME_PING'])).toEqual([]);
});
