export interface Person {
  id: string;
  displayName: string;
  /** The user. */
  isSelf: boolean;
  blocked: boolean;
  emails: string[];
  phones: string[];
  /** Other names by which the person is spoken of. */
  metadata?: { readonly aliases?: readonly string[] };
  notes?: string;
  organization?: string;
  relationship?: string;
  relationshipSuggestion?: string;
  /** The account that is this person's. */
  linkedUserId?: string;
  voiceSamples: number;
}

/** None clears a field. */
export interface PersonPatch {
  displayName?: string;
  notes?: string | null;
  organization?: string | null;
  relationship?: string | null;
  blocked?: boolean;
}

export interface PersonSessionsPage {
  sessions: { id: string; title: string; createdAt: string; durationMillis?: number }[];
  nextCursor?: string;
  total: number;
}
