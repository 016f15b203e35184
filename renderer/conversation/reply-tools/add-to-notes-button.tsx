/*
 * Offers to quote an answer in a meeting's notes, and draws nothing without a meeting, a finishing
 * time or any words. A click first puts names to the references in the text, then sends the quote.
 */
import { use, useState } from 'react';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { withReferenceNames } from '../../kit/references/reference-names.ts';
import { t } from '../../kit/translator.ts';
import { MeetingNotesContext } from './meeting-notes-context.ts';
import styles from './reply-tools.module.css';

/** Quotes an answer, finished at `at`, in the notes of the meeting that it is about. */
export function AddToNotesButton({ text, at }: { text: string; at?: string }) {
  const api = useApi();
  const meetingId = use(MeetingNotesContext);
  const [added, setAdded] = useState(false);
  if (!meetingId || !at || !text.trim()) return null;

  const add = () => {
    // Set before the work is done, so that the button is disabled at once and a second click can't
    // quote twice. A failure in either step frees it again.
    setAdded(true);
    withReferenceNames(api, text)
      .then((named) => api.liveMeeting.quoteToNotes(meetingId, named, at))
      .catch(() => setAdded(false));
  };

  return (
    <div className={styles.notes}>
      <Button size="small" disabled={added} onClick={add}>
        <Icon name={added ? 'check' : 'notes'} />
        {t(added ? 'live-meeting.added-to-notes' : 'live-meeting.add-to-notes')}
      </Button>
    </div>
  );
}
