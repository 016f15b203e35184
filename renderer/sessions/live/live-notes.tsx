import { type MouseEvent, type ReactNode, useLayoutEffect, useMemo, useRef } from 'react';
import { schedule } from '../../../main/base/schedule.ts';
import { MAX_LIVE_NOTES } from '../../../main/bridge/limits.ts';
import type { Processing } from '../../../main/library/records/library-session.ts';
import { useApi } from '../../kit/api.tsx';
import { writeOn } from '../../kit/controls/text-area.tsx';
import { Spinner } from '../../kit/feedback/spinner.tsx';
import { type MeetingFacts, useOfLiveMeeting } from '../../kit/live/live-meeting.ts';
import { createNotesEditor, type NotesEditor } from '../../kit/live/notes-editor.ts';
import { useLastWord } from '../../kit/page/last-word.ts';
import { processingCopy } from '../../kit/sessions/processing-copy.ts';
import { t } from '../../kit/translator.ts';
import styles from './live-meeting-view.module.css';

interface LiveNotesProps {
  meeting: MeetingFacts;
  /** Its upload failed. */
  failure?: Processing;
  /** The meeting's attachments. */
  children: ReactNode;
}

/** What the user types during the meeting. The floating panel edits the same notes. */
export function LiveNotes({ meeting, failure, children }: LiveNotesProps) {
  const field = useRef<HTMLTextAreaElement>(null);
  const editor = useNotesField(meeting.meetingId, field);
  const hasNotes = useOfLiveMeeting((live) => Boolean(live.meeting?.notes.trim()));
  const isOver = meeting.state === 'ended';

  /** The room below the words is part of the page that they are written on. */
  function press(event: MouseEvent) {
    const notes = field.current;
    if (!notes || event.target !== event.currentTarget) return;
    event.preventDefault();
    writeOn(notes);
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the field itself is reached from the keyboard
    <div className={styles.page} onMouseDown={press}>
      {isOver && <EndedStatus failure={failure} />}
      {isOver && hasNotes && <h3>{t('live-meeting.your-notes')}</h3>}
      <textarea
        ref={field}
        rows={3}
        spellCheck
        maxLength={MAX_LIVE_NOTES}
        aria-label={t('live-meeting.your-notes')}
        placeholder={t('live-meeting.type-notes')}
        onInput={editor.typed}
        onCompositionStart={editor.compositionStarted}
        onCompositionEnd={editor.compositionEnded}
      />
      {children}
    </div>
  );
}

function EndedStatus({ failure }: { failure?: Processing }) {
  const copy = failure && processingCopy(failure);
  return (
    <p className={styles.over} role="status" data-failed={copy ? true : undefined}>
      {!copy && <Spinner />}
      {copy
        ? t('live-meeting.failure', { label: copy.label, detail: copy.detail })
        : t('live-meeting.writing-notes')}
    </p>
  );
}

/** The text lives in the field itself: a key press draws nothing. */
function useNotesField(
  meetingId: string,
  field: { readonly current: HTMLTextAreaElement | null },
): NotesEditor {
  const { liveMeeting } = useApi();
  const editor = useMemo(
    () =>
      createNotesEditor({
        send: ({ meetingId: of, baseRev, text }) =>
          void liveMeeting.editNotes(of, baseRev, text).catch(() => {}),
        schedule,
        most: MAX_LIVE_NOTES,
      }),
    [liveMeeting],
  );
  const notes = useOfLiveMeeting((live) => live.meeting?.notes) ?? '';
  const rev = useOfLiveMeeting((live) => live.meeting?.notesRev) ?? 0;

  useLayoutEffect(() => {
    editor.attach(field.current);
    editor.receive(meetingId, rev, notes);
  }, [editor, field, meetingId, rev, notes]);
  // What was typed last is on its way before the field goes, be it with the whole page.
  useLastWord(editor.send);
  return editor;
}
