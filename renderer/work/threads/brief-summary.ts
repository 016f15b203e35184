/*
 * Sums up a brief in one line: each part that applies gives its translated words, each other part
 * gives a falsy value that the filter drops before the join.
 */
import type { HandoffBrief } from '../../../main/library/transcript/handoff.ts';
import { t } from '../../kit/translator.ts';

export function briefSummary({ facts, limits, previous, shortened }: HandoffBrief): string {
  return [
    t('work.brief.words'),
    facts.length > 0 && t('work.brief.facts', { count: facts.length }),
    limits.length > 0 && t('work.brief.limits', { count: limits.length }),
    previous && t('work.brief.previous-result'),
    shortened && t('work.brief.shortened'),
  ]
    .filter(Boolean)
    .join(' · ');
}
