import { booleanOf, oneOf, present, recordOf, spokenText } from '../../base/values/stored-values.ts';

export const REPLY_FEEDBACK_REASONS = [
  'wrong_facts',
  'missed_context',
  'not_what_i_asked',
  'false_completion',
  'too_long',
  'other',
] as const;
export type ReplyFeedbackReason = (typeof REPLY_FEEDBACK_REASONS)[number];

export interface ReplyRating {
  rating: 'up' | 'down';
  reason?: ReplyFeedbackReason;
  comment?: string;
  /** Whether the reply may be reviewed. */
  allowReview?: boolean;
}

/** The user's feedback, from an event's metadata. */
export function replyRatingOf(metadata: unknown): ReplyRating | undefined {
  const feedback = recordOf(recordOf(metadata).feedback);
  const rating = oneOf(['up', 'down'], feedback.rating);
  if (!rating) return undefined;
  return present<ReplyRating>({
    rating,
    reason: oneOf(REPLY_FEEDBACK_REASONS, feedback.reason),
    comment: spokenText(feedback.comment),
    allowReview: booleanOf(feedback.allowReview),
  });
}
