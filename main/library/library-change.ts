export const CHANGE_KINDS = [
  'sessions',
  'events',
  'todos',
  'files',
  'tags',
  'settings',
  'people',
  /** One was left for a window that has room for it. */
  'drafts',
] as const;
export type ChangeKind = (typeof CHANGE_KINDS)[number];

/** Says that pages should read again, and what. */
export interface LibraryChange {
  kind: ChangeKind;
  /** The session whose events, or whose people, changed. */
  sessionId?: string;
  /** A streamed turn moved on: nothing in any list did. */
  inThread?: true;
  /** A line for the user: a change shown before was taken back. */
  notice?: string;
}
