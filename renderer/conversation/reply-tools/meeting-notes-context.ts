import { createContext } from 'react';

/** The live meeting that the chat is about. */
export const MeetingNotesContext = createContext<string | undefined>(undefined);
