/*
 * Checks that prLink brings an address to one form or refuses it, and that stored statuses survive
 * only when whole and under that form.
 */
import { describe, expect, test } from 'vitest';
import { checkedPrStatus, prLink, prStatusesOf } from './pull-request.ts';

describe('a pull request', () => {
  // 10,000 is the highest count accepted; 10,001 below makes the whole status undefined.
  const checks = { passed: 10_000, failed: 0, running: 0 };
  const status = { state: 'open', draft: false, merge: 'clean', checks, review: 'none' };

  // Number() turns 007 into 7. Ten digits fail because the ninth may not be followed by another
  // word character, which also refuses 7a.
  test.each([
    ['https://github.com/Some-one/re.po/pull/7/files#top', 'https://github.com/Some-one/re.po/pull/7'],
    ['https://github.com/a/b/pull/007', 'https://github.com/a/b/pull/7'],
    ['https://github.com/a/b/pull/7a', undefined],
    ['https://github.com/a/b/pull/1234567890', undefined],
    ['https://github.com/a/b/pull/0', undefined],
    ['https://github.com/a/../pull/7', undefined],
    ['https://github.com/-a/b/pull/7', undefined],
    ['http://github.com/a/b/pull/7', undefined],
    ['https://github.com.example.com/a/b/pull/7', undefined],
  ])('by its address %s', (text, url) => {
    expect(prLink(text)?.url).toBe(url);
  });

  test('is kept under its plain address, with a whole status', () => {
    const url = 'https://github.com/a/b/pull/7';
    const entry = { status, readAt: 5 };
    expect(
      prStatusesOf({ [url]: entry, [`${url}/files`]: entry, 'https://github.com/a/b/pull/07': entry }),
    ).toEqual({
      [url]: entry,
    });
    expect(checkedPrStatus({ ...status, checks: { ...checks, passed: 10_001 } })).toBeUndefined();
    // The text 'false' is not taken for a boolean.
    expect(checkedPrStatus({ ...status, draft: 'false' })).toBeUndefined();
  });
});
