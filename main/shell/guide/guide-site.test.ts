import { expect, test } from 'vitest';
import { GUIDE_ORIGINS, guidePage, guidePageOf, guideUrl, inGuide } from './guide-site.ts';

test.each([
  ['/app', '/app/'],
  ['/app#on-your-computer', '/app/#on-your-computer'],
  ['/app/', '/app/'],
  ['/app/files#cloud', '/app/files#cloud'],
  ['/app/files/', undefined],
  ['/app/Files', undefined],
  ['/app/files#', undefined],
  ['/apple', undefined],
  ['/docs/files', undefined],
  ['/app/files\n', undefined],
  [7, undefined],
])('%s names the page %s', (path, page) => {
  expect(guidePage(path)).toBe(page);
});

test('a page is known by the address of its site', () => {
  const [origin = ''] = GUIDE_ORIGINS;
  expect(guidePageOf(`${origin}/app/files?from=chat#cloud`)).toBe('/app/files#cloud');
  const others = [
    `${origin.replace('https', 'http')}/app/`,
    'https://example.com/app/',
    'app',
    `${origin}:8443/app/`,
  ];
  expect(others.map(guidePageOf)).toEqual([undefined, undefined, undefined, undefined]);
});

test('what is no page of the guide leads to its beginning', () => {
  const origin = 'https://docs.example';
  expect(guideUrl(origin, '/app#on-your-computer')).toBe(`${origin}/app/#on-your-computer`);
  expect(guideUrl(origin, '/app/files/cloud')).toBe(`${origin}/app/#on-your-computer`);
  expect(guideUrl(origin, '@elsewhere.example')).toBe(`${origin}/app/#on-your-computer`);
});

test.each([
  ['https://docs.example/app', true],
  ['https://docs.example/app/files?from=chat', true],
  ['https://docs.example/application', false],
  ['https://docs.example/app/../whats-new', false],
  ['http://docs.example/app/', false],
  ['https://docs.example.elsewhere.example/app/', false],
  ['app/files', false],
])('%s belongs to the guide: %s', (address, belongs) => {
  expect(inGuide(address, 'https://docs.example')).toBe(belongs);
});
