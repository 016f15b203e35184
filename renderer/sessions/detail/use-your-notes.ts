import { useMemo } from 'react';
import type { LibrarySession } from '../../../main/library/records/library-session.ts';
import { useApi } from '../../kit/api.tsx';
import { useTellLate } from '../../kit/data/late-failures.ts';
import { t } from '../../kit/translator.ts';
import type { YourNotesActions } from '../../notes/your-notes-context.ts';

/** What the user may do with their own words in the session's notes. */
export function useYourNotes(session: LibrarySession): YourNotesActions {
  const { library } = useApi();
  const tellLate = useTellLate();
  const { id: sessionId, yourNotesEditable: editable = false, yourNotesChanged: changed = false } = session;
  return useMemo(
    () => ({
      sessionId,
      editable,
      changed,
      save: (text) =>
        library.editYourNotes(sessionId, text).catch((failure) => {
          // The field saves as it is left, mostly for another screen. The words wait on this one.
          tellLate(t('errors.notes-save-failed'));
          throw failure;
        }),
      update: () => library.updateNotesFromYourNotes(sessionId),
    }),
    [library, tellLate, sessionId, editable, changed],
  );
}
