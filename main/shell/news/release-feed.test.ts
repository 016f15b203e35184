/*
 * Checks the feed reader in two ways: whole reads go through a loopback server that answers with
 * the status and JSON a test hands over, while the rules for a single entry are put to the parser
 * directly. The tests share one server, so each read sets its answer before it asks.
 */
import { afterAll, expect, test } from 'vitest';
import { startLoopback } from '../../account/back-end/loopback.fixture.ts';
import { DOCS_ORIGIN } from '../guide/guide-site.ts';
import { createWhatsNew, parseRelease } from './release-feed.ts';

const ORIGIN = DOCS_ORIGIN.prod;
const WORDS = { title: 'Notes while you talk', body: 'They appear during the call.' };

const server = await startLoopback();
afterAll(server.close);

function read(answer: [status: number, json: unknown]) {
  server.answerWith(answer);
  const whatsNew = createWhatsNew({
    environment: 'prod',
    // Only the request is redirected. Links are built from the production origin, so the expected
    // addresses still carry it.
    fetch: (address, init) => fetch(String(address).replace(ORIGIN, server.url), init),
  });
  return whatsNew.get();
}

test('shows the newest three, whatever else the feed holds', async () => {
  const release = (version: string, date: string) => ({ version, date, highlights: [WORDS] });
  // The entries stand out of date order on purpose. "soon" is no date and null is no record, so
  // both drop out; 1.0.0 and 1.1.0 can be read but fall behind the three newest.
  const feed = [
    release('1.0.0', '2026-01-01'),
    release('1.3.0', '2026-04-01T09:00:00Z'),
    { ...release('1.4.0', '2026-05-01'), url: 'https://[broken' },
    release('1.5.0', 'soon'),
    null,
    release('1.1.0', '2026-02-01'),
    release('1.2.0', '2026-03-01'),
  ];
  const { releases } = await read([200, { schema: 1, releases: feed }]);
  expect(releases.map(({ version }) => version)).toEqual(['1.4.0', '1.3.0', '1.2.0']);
  // An address that can't be parsed doesn't cost the entry its place: the link falls back to the
  // page's anchor, with the version's dots turned into hyphens.
  expect(releases[0]?.url).toBe(`${ORIGIN}/whats-new#v1-4-0`);
  expect(server.seen).toMatchObject([
    { path: '/app/releases.json', headers: { accept: 'application/json' } },
  ]);
});

test.each<[answer: [number, unknown], failure: string]>([
  [[503, {}], "What's New feed 503"],
  [[200, { schema: 2, releases: [] }], "What's New feed has an unknown shape"],
  [[200, { schema: 1 }], "What's New feed has an unknown shape"],
])('fails where there is no feed: %j', async (answer, failure) => {
  await expect(read(answer)).rejects.toThrow(failure);
});

test('a release is what it brings to a computer', () => {
  const release = parseRelease(
    {
      version: '0.3.71',
      date: '2026-01-02',
      url: '/app/files#cloud',
      highlights: [
        { ...WORDS, title: 'On the phone', platforms: ['ios'] },
        { ...WORDS, platforms: ['ios', 'mac'], image: '/images/notes.png', alt: 'Notes' },
        { ...WORDS, image: 'https://elsewhere.example/a.png', alt: 'Lost' },
        { ...WORDS, image: '//elsewhere.example/a.png', platforms: null },
        { title: 'Without words' },
      ],
    },
    ORIGIN,
  );
  const picture = { image: `${ORIGIN}/images/notes.png`, alt: 'Notes' };
  const none = { image: null, alt: null };
  // The phone's highlight is dropped first, so the title comes from the second one. The pictures
  // from elsewhere lose their alt text too, and a null platform list restricts nothing.
  expect(release).toEqual({
    version: '0.3.71',
    date: '2026-01-02',
    title: WORDS.title,
    url: `${ORIGIN}/app/files#cloud`,
    highlights: [picture, none, none].map((image) => ({ ...WORDS, ...image })),
  });
  // With its one highlight meant for the phone, nothing is left to name the release by.
  expect(
    parseRelease({ ...release, highlights: [{ ...WORDS, platforms: ['ios'] }] }, ORIGIN),
  ).toBeUndefined();
});
