import { expect, test } from 'vitest';
import { backgroundText, followIcon, followText, followUrl } from './event-words.ts';

const PR = 'https://github.com/halyard/web.app/pull/12';

test.each([
  [{ kind: 'checks', failed: 1 }, 'warning', 'CI finished on PR #12 · 1 check failed'],
  [{ kind: 'checks', failed: 0 }, 'checkCheck', 'CI finished on PR #12 · all checks passed'],
  [
    { kind: 'review', author: 'elin', state: 'changes_requested' },
    'eye',
    'New review on PR #12 from elin · changes requested',
  ],
  [{ kind: 'stopped', after: 'expired' }, 'link', 'Stopped following PR #12 after 7 days'],
] as const)('the news %j', (news, icon, text) => {
  const note = { pr: 12, url: PR, ...news };
  expect([followIcon(note), followText(note, '#12')]).toEqual([icon, text]);
});

test('only the plain address of a pull request becomes a link', () => {
  const others = [
    `${PR}/`,
    `${PR}?a=1`,
    `${PR}\n`,
    PR.replace('https', 'http'),
    PR.replace('.com', '.com.evil.example'),
    `javascript:${PR}`,
  ];
  expect([PR, ...others].filter((url) => followUrl({ url }))).toEqual([PR]);
});

test('background work is named where it has a label', () => {
  expect(backgroundText({ status: 'completed', label: 'Build' })).toBe('Finished in the background · Build');
  expect(backgroundText({ status: 'stopped' })).toBe('Background work stopped');
});
