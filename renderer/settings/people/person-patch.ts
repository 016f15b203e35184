import type { Person, PersonPatch } from '../../../main/library/people/person.ts';

/** How somebody reads with a change that is still on its way. */
export function withPatch(person: Person, patch: PersonPatch): Person {
  const { displayName = person.displayName, blocked = person.blocked } = patch;
  const changed = { ...person, displayName, blocked };
  for (const field of ['notes', 'organization', 'relationship'] as const) {
    const text = patch[field];
    if (text !== undefined) changed[field] = text ?? undefined;
  }
  return changed;
}

/** Writes to the same field of somebody keep their order, from whichever page they come. */
export function personLane(id: string, field: string): string {
  return `person:${id}:${field}`;
}
