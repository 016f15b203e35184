import {
  filledText,
  numberOf,
  oneOf,
  present,
  recordOf,
  type StoredRecord,
  wholeNumber,
} from '../../base/values/stored-values.ts';

export const REVIEW_STATES = ['approved', 'changes_requested', 'commented', 'dismissed'] as const;

/** News of a pull request that an agent follows. */
export type FollowNote = { pr: number; url: string } & (
  | { kind: 'checks'; failed: number }
  | { kind: 'review'; author: string; state: (typeof REVIEW_STATES)[number] }
  | { kind: 'comment'; author: string }
  | { kind: 'merged' | 'closed' }
  | { kind: 'stopped'; after: 'limit' | 'expired' }
);

export interface BackgroundNote {
  label?: string;
  status: 'completed' | 'failed' | 'stopped';
}

/**
 * What woke the agent where the user wrote nothing: a pull request, background work that reported back, or
 * the reset of its usage limit. Such a message is drawn as a quiet line.
 */
export interface FollowLine {
  note?: FollowNote;
  background?: BackgroundNote;
  limit?: true;
}

export function followNote(value: unknown): FollowNote | undefined {
  const news = recordOf(value);
  const pr = wholeNumber(news.pr, 1);
  const url = filledText(news.url);
  if (!pr || !url) return undefined;
  const author = filledText(news.author);
  const state = oneOf(REVIEW_STATES, news.state);
  const failed = numberOf(news.failed);
  const after = oneOf(['limit', 'expired'], news.after);
  switch (news.kind) {
    case 'checks':
      return failed !== undefined && failed >= 0 ? { pr, url, kind: news.kind, failed } : undefined;
    case 'review':
      return author && state ? { pr, url, kind: news.kind, author, state } : undefined;
    case 'comment':
      return author ? { pr, url, kind: news.kind, author } : undefined;
    case 'merged':
    case 'closed':
      return { pr, url, kind: news.kind };
    case 'stopped':
      return after ? { pr, url, kind: news.kind, after } : undefined;
  }
}

export function backgroundNote(value: unknown): BackgroundNote {
  const { label, status } = recordOf(value);
  return present<BackgroundNote>({
    label: filledText(label),
    status: oneOf(['completed', 'failed', 'stopped'], status) ?? 'completed',
  });
}

/** By the origin of the task that the message belongs to. */
export function followLineOf({ origin, follow, background }: StoredRecord): FollowLine | undefined {
  if (origin === 'follow') return present({ note: followNote(follow) });
  if (origin === 'background') return { background: backgroundNote(background) };
  return origin === 'limit' ? { limit: true } : undefined;
}
