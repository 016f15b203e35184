import { paced } from '../../base/paced.ts';
import type { Schedule } from '../../base/schedule.ts';
import type { CoreStatus } from './core-status.ts';

const SHORTEST_REST_MS = 250;
const LONGEST_REST_MS = 2_000;
/** Many times what a conversation costs to copy. */
const REST_PER_CONVERSATION_MS = 0.25;

/**
 * A status holds every conversation: each page gets a copy of its own, and the menus go through all of them. That is
 * too much for a daemon that counts its unsent events aloud. The first change is passed on at once, and of those on
 * its heels only the latest, after a rest that grows with the list.
 */
export function pacedStatus(
  tell: (status: CoreStatus) => void,
  schedule: Schedule,
): (status: CoreStatus) => void {
  return paced(tell, schedule, restAfter);
}

function restAfter({ conversations }: CoreStatus): number {
  return Math.min(
    LONGEST_REST_MS,
    Math.max(SHORTEST_REST_MS, conversations.length * REST_PER_CONVERSATION_MS),
  );
}
