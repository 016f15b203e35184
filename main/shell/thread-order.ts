/** How the user arranged the conversations of the sidebar. Places are numbers that pages choose. */
export interface ThreadOrder {
  sections: ThreadSection[];
  rows: { readonly [threadId: string]: ThreadRow };
}

export interface ThreadSection {
  id: string;
  name: string;
  place: number;
}

export interface ThreadRow {
  place?: number;
  section?: string;
}

export const EMPTY_THREAD_ORDER: ThreadOrder = { sections: [], rows: {} };

export const SECTION_NAME_MAX = 100;

export type ThreadOrderChange =
  | {
      kind: 'move';
      ids: string[];
      /** None takes the threads out of any section. */
      section: string | null;
      pinned?: true;
      /** For a single thread. */
      place?: number;
    }
  | { kind: 'create'; id: string; name: string; place: number; ids: string[] }
  | { kind: 'rename'; id: string; name: string }
  | { kind: 'delete'; id: string };
