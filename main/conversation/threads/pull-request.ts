/*
 * Reads pull request addresses and stored statuses of unknown shape, and hands on only what fits.
 * prLink takes owner, repository and number from an address and builds the plain link from them.
 * prStatusesOf puts each stored entry through checkedPrStatus and tests its key with prLink, so
 * its result holds whole statuses under plain links.
 */
import { booleanOf, numberOf, oneOf, recordOf, wholeNumber } from '../../base/values/stored-values.ts';

const PR_STATES = ['open', 'closed', 'merged'] as const;
const PR_MERGES = ['clean', 'conflicts', 'unknown'] as const;
const PR_REVIEWS = ['approved', 'changes_requested', 'required', 'none'] as const;

/** A GitHub pull request that an agent follows, as last seen. */
export interface PrStatus {
  state: (typeof PR_STATES)[number];
  draft: boolean;
  merge: (typeof PR_MERGES)[number];
  checks: { passed: number; failed: number; running: number };
  review: (typeof PR_REVIEWS)[number];
}

export interface PrLink {
  owner: string;
  repo: string;
  number: number;
  /** The link in its one plain form. */
  url: string;
}

export interface PrStatuses {
  readonly [url: string]: { status: PrStatus; readAt: number };
}

/**
 * Open at the end, so /files or #top may follow the number; the lookahead keeps 7a or a ten-digit
 * number from being read as its first digits.
 */
const PR_LINK =
  /^https:\/\/github\.com\/([A-Za-z0-9][A-Za-z0-9-]{0,38})\/([A-Za-z0-9._-]{1,100})\/pull\/(\d{1,9})(?!\w)/;

export function prLink(text: string): PrLink | undefined {
  const [, owner, repo, digits] = PR_LINK.exec(text) ?? [];
  const number = Number(digits);
  // The pattern lets . and .. through as a repository, though a URL reads them as path steps; it
  // lets 0 through as well.
  if (!owner || !repo || repo === '.' || repo === '..' || !(number >= 1)) return undefined;
  return { owner, repo, number, url: `https://github.com/${owner}/${repo}/pull/${number}` };
}

export function checkedPrStatus(value: unknown): PrStatus | undefined {
  const stored = recordOf(value);
  const counts = recordOf(stored.checks);
  const state = oneOf(PR_STATES, stored.state);
  const draft = booleanOf(stored.draft);
  const merge = oneOf(PR_MERGES, stored.merge);
  const review = oneOf(PR_REVIEWS, stored.review);
  const passed = checkCount(counts.passed);
  const failed = checkCount(counts.failed);
  const running = checkCount(counts.running);
  // draft is compared with undefined because false is a valid answer, as 0 is for the counts
  // below.
  if (!state || draft === undefined || !merge || !review) return undefined;
  if (passed === undefined || failed === undefined || running === undefined) return undefined;
  return { state, draft, merge, checks: { passed, failed, running }, review };
}

function checkCount(value: unknown): number | undefined {
  const count = wholeNumber(value, 0);
  return count !== undefined && count <= 10_000 ? count : undefined;
}

/** Kept under plain links only, so that one pull request can't stand there twice. */
export function prStatusesOf(value: unknown): PrStatuses {
  const kept: [string, PrStatuses[string]][] = [];
  for (const [url, entry] of Object.entries(recordOf(value))) {
    const status = checkedPrStatus(recordOf(entry).status);
    const readAt = numberOf(recordOf(entry).readAt);
    // A key that differs from its own plain link is dropped, not moved: one ending in /pull/07
    // yields /pull/7 and is left out.
    if (status && readAt !== undefined && prLink(url)?.url === url) kept.push([url, { status, readAt }]);
  }
  return Object.fromEntries(kept);
}
