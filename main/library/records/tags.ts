/** What may carry tags. */
export const TAG_KINDS = ['session', 'file', 'todo'] as const;
export type TagKind = (typeof TAG_KINDS)[number];

/** On one item. Names are compared without regard to case. */
export const MAX_TAGS_PER_ITEM = 3;
export const MAX_TAG_LENGTH = 24;

export interface TagChange {
  add: string[];
  remove: string[];
}

/** Says how many items could not take every added tag. */
export interface TagOutcome {
  full: number;
}

/** Whether two names are one tag, as the back end compares them, whatever the language of this computer. */
export function isSameTag(one: string, other: string): boolean {
  return one.toLowerCase() === other.toLowerCase();
}
