import type { Place } from './place.ts';

/** The search over everything, above whatever the window shows. */
export function SearchPlace(_: { place: Place }) {
  return null;
}
