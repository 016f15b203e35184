import { useMemo } from 'react';
import type { LibrarySession } from '../../../main/library/records/library-session.ts';
import { useApi } from '../../kit/api.tsx';
import type { YourNotesActions } from '../../notes/your-notes-context.ts';

/** What the user may do with their own words in the session's notes. */
export function useYourNotes(session: LibrarySession): YourNotesActions {
  const { library } = useApi();
  const { id: sessionId, yourNotesEditable: editable = false, yourNotesChanged: changed = false } = session;
  return useMemo(
    () => ({
      sessionId,
      editable,
      changed,
      save: (text) => library.editYourNotes(sessionId, text),
      update: () => library.updateNotesFromYourNotes(sessionId),
    }),
    [library, sessionId, editable, changed],
  );
}
