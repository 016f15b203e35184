/*
 * Checks which guide addresses lead to settings and the words shown for the way there.
 */
import { expect, test } from 'vitest';
import { GUIDE_ORIGINS } from '../../../main/shell/guide/guide-site.ts';
import { guideTargets } from './guide-targets.ts';

const [guide = ''] = GUIDE_ORIGINS;
/**
 * Stands in for an account whose Noriva AI page opens at its connectors and nowhere else, which is
 * why the voice page below has no target.
 */
const targetOf = guideTargets((page, subpage) => page !== 'noriva-ai' || subpage === 'catalog');

// "constructor" is a name that plain objects inherit, so it must not be taken for a place.
test.each([
  ['/app/general#norivas-language', 'Settings › General'],
  ['/app/connectors', 'Settings › Noriva AI › Connectors'],
  ['/app/general#language', undefined],
  ['/app/voice', undefined],
  ['/app/ring', undefined],
  ['/app/constructor', undefined],
  ['/app/general/', undefined],
])('the guide page %s is about "%s"', (page, path) => {
  expect(targetOf(guide + page)?.path).toBe(path);
});

test('a page elsewhere is about no settings', () => {
  expect(['https://example.com/app/general', 'general'].map(targetOf)).toEqual([undefined, undefined]);
});
