/** The words and pictures of what happened to a thread while nobody wrote. */
import type { BackgroundNote, FollowNote } from '../../../../main/conversation/message/follow-line.ts';
import type { PictureName } from '../../../kit/icons/icons.ts';
import { t } from '../../../kit/translator.ts';

export type InlineEventKind =
  | { kind: 'follow'; note: FollowNote }
  /** `reset`: the limit was reset, and the agent has started again. */
  | { kind: 'limit'; agent: string; reset: boolean }
  | { kind: 'background'; note: BackgroundNote };

/** The only addresses that become links: a note's address comes from outside. */
const GITHUB_PR = /^https:\/\/github\.com\/[\w.-]+\/[\w.-]+\/pull\/\d+$/;

const REVIEW_TEXTS = {
  approved: 'agent.follow.review-approved',
  changes_requested: 'agent.follow.review-changes-requested',
  commented: 'agent.follow.review-commented',
  dismissed: 'agent.follow.review-dismissed',
} as const;

export function followText(note: FollowNote, pr: string): string {
  switch (note.kind) {
    case 'checks':
      return t(note.failed > 0 ? 'agent.follow.checks-failed' : 'agent.follow.checks-passed', {
        pr,
        count: note.failed,
      });
    case 'review':
      return t(REVIEW_TEXTS[note.state], { pr, author: note.author });
    case 'comment':
      return t('agent.follow.comment', { pr, author: note.author });
    case 'stopped':
      return t(`agent.follow.stopped-${note.after}`, { pr });
    default:
      return t(`agent.follow.${note.kind}`, { pr });
  }
}

export function followUrl({ url }: Pick<FollowNote, 'url'>): string | undefined {
  return GITHUB_PR.test(url) ? url : undefined;
}

const FOLLOW_ICONS = {
  review: 'eye',
  comment: 'chat',
  merged: 'check',
  closed: 'link',
  stopped: 'link',
} as const;

export function followIcon(note: FollowNote): PictureName {
  if (note.kind === 'checks') return note.failed > 0 ? 'warning' : 'checkCheck';
  return FOLLOW_ICONS[note.kind];
}

export function backgroundText({ label, status }: BackgroundNote): string {
  const word = status === 'completed' ? 'finished' : status;
  return label ? t(`agent.background.${word}`, { label }) : t(`agent.background.${word}-unlabeled`);
}

export function eventIcon(event: InlineEventKind): PictureName {
  if (event.kind === 'follow') return followIcon(event.note);
  return event.kind === 'limit' ? 'retry' : 'robot';
}
