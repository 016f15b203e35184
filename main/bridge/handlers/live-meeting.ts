import type { LiveMeeting } from '../../live/live-meeting.ts';
import { fail, flag, optional, shortText, uuid, wholeNumber } from '../checks/values.ts';
import { type Handlers, handle, handleFrom, type ServiceOf } from '../handler.ts';
import { MAX_LIVE_NOTES } from '../limits.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Live = typeof IpcInvoke.liveMeeting;
type Operations = ServiceOf<Live>;

export interface LiveMeetingDeps {
  liveMeeting: Omit<Operations, 'get' | 'editNotes' | 'notesForSession' | 'quoteToNotes'> & {
    current: () => LiveMeeting | null;
    /** What is typed last in a meeting's notes may arrive after the next one has begun. */
    takesNotes: (meetingId: string) => boolean;
    /** Each window is an editor of its own. */
    editNotes: (meetingId: string, baseRev: number, text: string, editor: string) => void;
    notesForSession: (sessionId: string) => Promise<string | undefined>;
    /** False when nothing was written. */
    quoteToNotes: (...args: Parameters<Operations['quoteToNotes']>) => boolean;
  };
}

/** Of all but its notes, a page may speak only while the meeting is the one under way. */
export function liveMeetingHandlers({ liveMeeting }: LiveMeetingDeps): Handlers<Live> {
  function currentId(value: unknown): string {
    const id = liveMeeting.current()?.meetingId;
    return id !== undefined && id === value ? id : fail('meeting');
  }

  function notedId(value: unknown): string {
    const id = shortText(value, 200, 'meeting');
    return liveMeeting.takesNotes(id) ? id : fail('meeting');
  }

  return {
    get: handle(() => liveMeeting.current()),
    end: handle((meeting) => liveMeeting.end(optional(meeting, (id) => shortText(id, 200, 'meeting')))),
    editNotes: handleFrom((windowId, meeting, rev, text) =>
      liveMeeting.editNotes(
        notedId(meeting),
        wholeNumber(rev, 0, 'version'),
        shortText(text, MAX_LIVE_NOTES, 'notes'),
        `window ${windowId}`,
      ),
    ),
    addToNotes: handle((meeting, line) => {
      const current = liveMeeting.current();
      const found = current?.lines.find(({ id }) => id === line);
      if (!current || !found || current.meetingId !== meeting) return fail('line');
      return liveMeeting.addToNotes(current.meetingId, found.id);
    }),
    quoteToNotes: handle((meeting, text, given) => {
      const meetingId = currentId(meeting);
      const at = time(given);
      const isWritten = liveMeeting.quoteToNotes(meetingId, shortText(text, MAX_LIVE_NOTES, 'text'), at);
      if (!isWritten) throw new Error('Nothing was added to the notes.');
    }),
    setPaused: handle((paused) => liveMeeting.setPaused(flag(paused, 'pause'))),
    notesForSession: handle(
      async (sessionId) => (await liveMeeting.notesForSession(uuid(sessionId))) ?? null,
    ),
  };
}

function time(value: unknown): string {
  const text = shortText(value, 40, 'time');
  return Number.isNaN(Date.parse(text)) ? fail('time') : text;
}
