/**
 * What the screens of a window can ask of it. The actions stay the same for as long as a tab is in front, and look at
 * the window's lists only when they are called: no screen is drawn anew for them.
 */
import { createAsking } from '../asking/asking.ts';
import { createHandOffs } from '../asking/hand-offs.ts';
import { createSending } from '../asking/sending.ts';
import { createDeleting } from '../starts/deleting.ts';
import { createStarts } from '../starts/starts.ts';
import { createOpening } from './opening.ts';
import { createRequests } from './requests.ts';
import type { Surroundings } from './surroundings.ts';

export type WindowActions = ReturnType<typeof createWindowActions>;

export function createWindowActions(surroundings: Surroundings) {
  const opening = createOpening(surroundings);
  const handOffs = createHandOffs(surroundings);
  const asking = createAsking(surroundings, opening);
  return {
    ...surroundings.tab,
    fromHere: surroundings.fromHere,
    fromPane: surroundings.fromPane,
    ...opening,
    ...handOffs,
    ...asking,
    ...createSending(surroundings, { ...opening, ...handOffs, ...asking }),
    ...createStarts(surroundings),
    ...createDeleting(surroundings),
    ...createRequests(surroundings),
  };
}
