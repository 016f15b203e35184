/*
 * Checks which target a choice comes to and how that target is titled, by passing each row of a
 * table through `chosenTarget` and then `reviewTitle`. The rows cover the defaults, a commit that
 * is no longer listed, an empty or overlong title, and lists that aren't there.
 */
import { expect, test } from 'vitest';
import { chosenTarget, reviewTitle } from './review-targets.ts';

const commits = [
  { sha: 'aaaaaaa111', title: '' },
  { sha: 'bbbbbbb222', title: 'Fix the queue' },
  { sha: 'ccccccc333', title: 'x'.repeat(300) },
];
const TARGETS = { base: 'main', branches: ['export', 'main'], commits };

test.each<[...Parameters<typeof chosenTarget>, string | undefined]>([
  [{ type: 'uncommittedChanges' }, undefined, 'Uncommitted changes'],
  [{ type: 'baseBranch' }, TARGETS, 'Against main'],
  [{ type: 'baseBranch', branch: 'export' }, TARGETS, 'Against export'],
  [{ type: 'baseBranch' }, { ...TARGETS, branches: [] }, 'Against main'],
  [{ type: 'baseBranch' }, { branches: [], commits }, undefined],
  [{ type: 'commit', sha: 'gone' }, TARGETS, 'Commit aaaaaaa'],
  [{ type: 'commit', sha: 'bbbbbbb222' }, TARGETS, 'Commit bbbbbbb · Fix the queue'],
  [{ type: 'commit', sha: 'ccccccc333' }, TARGETS, `Commit ccccccc · ${'x'.repeat(199)}…`],
  [{ type: 'commit' }, undefined, undefined],
])('the choice %j (%#)', (choice, targets, title) => {
  // An undefined target skips the title, so such rows expect `undefined`.
  const target = chosenTarget(choice, targets);
  expect(target && reviewTitle(target)).toBe(title);
});
