/*
 * Checks what a page sends to share a session or to rate a reply, giving back just the fields that
 * belong to each.
 */
import { REPLY_FEEDBACK_REASONS, type ReplyRating } from '../../conversation/events/reply-rating.ts';
import { present, recordOf } from '../../conversation/values/stored-values.ts';
import type { SessionSharePatch } from '../../library/session-share.ts';
import { boundedString, fail, fieldsOf, flag, oneOf, optional, record, trimmed } from './values.ts';

/**
 * Left out, the patch is empty and passes, because `fieldsOf` asks for no field; null fails.
 */
export function sessionSharePatch(value: unknown = {}): SessionSharePatch {
  const shared = (on: unknown) => flag(on, 'share');
  return fieldsOf<SessionSharePatch>(record(value, 'share'), { transcript: shared, audio: shared }, 'share');
}

export function replyRating(value: unknown): ReplyRating {
  const { rating, reason, comment: given, allowReview } = recordOf(value);
  if (rating === 'up') {
    // An 'up' stands alone: any detail beside it fails, even a null one.
    const saysMore = [reason, given, allowReview].some((detail) => detail !== undefined);
    return saysMore ? fail('rating') : { rating };
  }
  if (rating !== 'down') return fail('rating');
  // Trimmed first, so that a comment of spaces counts as none instead of failing as empty.
  const comment = trimmed(given);
  return present<ReplyRating>({
    rating,
    allowReview: optional(allowReview, (may) => flag(may, 'rating')),
    reason: optional(reason, (why) => oneOf(why, REPLY_FEEDBACK_REASONS, 'reason')),
    comment: comment === '' ? undefined : optional(comment, (words) => boundedString(words, 1000, 'comment')),
  });
}
