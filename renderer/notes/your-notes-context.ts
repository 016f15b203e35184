import { createContext } from 'react';

/** What the screen of a session lets the user do with their own words in its notes. */
export interface YourNotesActions {
  sessionId: string;
  editable: boolean;
  /** They changed since the notes were written from them. */
  changed: boolean;
  save: (text: string) => Promise<void>;
  /** Has the notes written anew. */
  update: () => Promise<void>;
}

export const YourNotesContext = createContext<YourNotesActions | undefined>(undefined);
