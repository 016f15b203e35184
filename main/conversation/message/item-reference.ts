export const REFERENCE_KINDS = ['todo', 'session', 'file'] as const;
export type ReferenceKind = (typeof REFERENCE_KINDS)[number];

/** A library item as messages, notes and questions name it. */
export interface ItemReference {
  kind: ReferenceKind;
  id: string;
}
