/*
 * Checks how a pull request's status becomes a word and a title, which addresses are found in a
 * text, and what a link shows beside it. The link tests share one map of connectors and one pull
 * request address, and the status tests vary one base status.
 */
import { expect, test } from 'vitest';
import type { PrStatus } from '../../../main/conversation/threads/pull-request.ts';
import { appForLink, appsByHost, httpsLinksIn, linkChipFor } from './link-apps.ts';
import { prTitle, prWord } from './pull-requests.ts';

/**
 * Each row below overrides only the fields that it names.
 */
const OPEN: PrStatus = {
  state: 'open',
  draft: false,
  merge: 'clean',
  checks: { passed: 0, failed: 0, running: 0 },
  review: 'none',
};

// Several rows meet more than one condition, which fixes the precedence: a draft with failed
// checks is "checks-failed", and a merged one with conflicts is just "merged".
test.each<[string, Partial<PrStatus>, string]>([
  ['merged', { state: 'merged', merge: 'conflicts' }, 'Merged'],
  ['conflicts', { merge: 'conflicts' }, 'Conflicts with its base branch · No checks · No review needed'],
  [
    'checks-failed',
    { draft: true, review: 'required', checks: { passed: 1, failed: 2, running: 1 } },
    'No conflicts · 2 checks failed · Review required',
  ],
  [
    'changes-requested',
    { review: 'changes_requested', checks: { passed: 1, failed: 0, running: 1 } },
    'No conflicts · 1 check running · Changes requested',
  ],
  ['draft', { draft: true, review: 'approved' }, 'No conflicts · No checks · Approved'],
  [
    'in-review',
    { merge: 'unknown', review: 'required', checks: { passed: 1, failed: 0, running: 0 } },
    'Checking for conflicts · All checks passed · Review required',
  ],
  ['open', {}, 'No conflicts · No checks · No review needed'],
])('a pull request that is %s', (word, status, title) => {
  expect(prWord({ ...OPEN, ...status })).toBe(word);
  expect(prTitle({ ...OPEN, ...status })).toBe(title);
});

test('finds each address once, without the sentence around it', () => {
  const text =
    'See (https://a.example/x), **https://a.example/x**! <https://b.example/?q=1>... http://c.example/';
  // The second address is matched with its `**!` and equals the first once these are cut off. The
  // last one isn't https.
  expect(httpsLinksIn(text)).toEqual(['https://a.example/x', 'https://b.example/?q=1']);
  // The final "x" keeps the dots inside the address. A pattern for end signs would try again from
  // each of them.
  expect(httpsLinksIn(`https://${'.'.repeat(200_000)}x`)).toHaveLength(1);
});

const connector = (name: string, appUrl: string, state = 'connected') => ({
  logoUrl: `logo:${name}`,
  appUrl,
  connection: { state, accounts: [] },
});
/**
 * Two connectors on suite.example leave that host without an app.
 */
const apps = appsByHost([
  connector('calendar', 'https://www.calendar.example/start'),
  connector('mail', 'https://mail.example', 'not_connected'),
  connector('docs', 'https://suite.example/docs'),
  connector('sheets', 'https://suite.example/sheets'),
  connector('github', 'https://github.com', 'not_connected'),
]);
const PULL = 'https://github.com/noriva/harbour/pull/42';

test.each([
  ['http://calendar.example/today', 'logo:calendar'],
  ['https://mail.example/', undefined],
  ['https://suite.example/docs', undefined],
  ['https://github.com/noriva', undefined],
  [PULL, 'logo:github'],
  ['mailto:mika@mail.example', undefined],
])('the link %s shows the mark %s', (address, logo) => {
  // The GitHub connector isn't connected, so its mark appears for the pull request but not for the
  // other address on that host.
  expect(appForLink(address, apps)?.logoUrl).toBe(logo);
});

test('a pull request is known by its plain address, whatever follows it', () => {
  const statuses = { [PULL]: { status: OPEN, readAt: 0 } };
  const chip = linkChipFor(`${PULL}/files#diff`, () => undefined, statuses);
  expect(chip).toMatchObject({ label: 'PR #42', state: 'Open' });
  // The added digit makes it number 421, which has no status, so only the logo is left.
  expect(linkChipFor(`${PULL}1`, () => 'data:', statuses)).toEqual({ logo: 'data:' });
});
