/** The controls that "Show me" can point at. A screen marks its own; the sidebar's coach looks for the marks. */
export type CoachTarget = 'main-chat' | 'meeting' | 'ask' | 'shared-folders';

/** Marks an element as a step of the guide; to be spread into it. */
export function coachMark(target: CoachTarget) {
  return { 'data-coach': target };
}

export function coachSelector(target: CoachTarget): string {
  return `[data-coach="${target}"]`;
}
