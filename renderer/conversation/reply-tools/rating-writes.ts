/** The ratings of one reply reach the core in the order of the clicks, whichever buttons were clicked. */
import type { ReplyRating } from '../../../main/conversation/events/reply-rating.ts';
import { windowLanes } from '../../kit/data/write-lanes.ts';

/** `null` is no rating. */
export type ReplyFeedback = ReplyRating | null;

export interface RatingTarget {
  sessionId: string;
  taskId: string;
  rating?: ReplyRating;
}

interface Library {
  rateReply: (sessionId: string, taskId: string, rating: ReplyFeedback) => Promise<void>;
}

/** The ratings whose writes are under way, by task. */
const open = new Map<string, { newest: number; stored: ReplyFeedback }>();

/**
 * Answers what to show again when the write failed and no newer one overtook it: the last rating that was stored,
 * which needn't be the one shown before.
 */
export async function saveRating(
  library: Library,
  { sessionId, taskId }: RatingTarget,
  shown: ReplyFeedback,
  rating: ReplyFeedback,
): Promise<{ backTo: ReplyFeedback } | undefined> {
  const writes = open.get(taskId) ?? { newest: 0, stored: shown };
  open.set(taskId, writes);
  const number = ++writes.newest;
  try {
    await windowLanes.write(() => library.rateReply(sessionId, taskId, rating), `rating:${taskId}`);
    writes.stored = rating;
  } catch {
    if (number === writes.newest) return { backTo: writes.stored };
  } finally {
    if (number === writes.newest) open.delete(taskId);
  }
}
