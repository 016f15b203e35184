import { type ReactNode, useMemo } from 'react';
import type { LiveLine, LiveMeeting } from '../../../main/live/live-meeting.ts';
import { MeetingNotesContext } from '../../conversation/reply-tools/meeting-notes-context.ts';
import { useSame } from '../../kit/data/use-same.ts';
import { showLine, transcriptShown, useLiveMeeting } from '../../kit/live/live-meeting.ts';
import { clockKey } from '../../kit/markdown/cited-times.ts';
import { LiveCitesContext } from '../../kit/markdown/contexts.ts';
import { useStableActions } from '../../kit/page/use-stable-actions.ts';

interface MeetingCitesProps {
  /** The session that the chat is about. */
  sessionId?: string;
  onOpen: (meeting: LiveMeeting) => void;
  children: ReactNode;
}

/** While the session is being noted, the clock times in replies lead to what was said then. */
export function MeetingCites({ sessionId, onOpen, children }: MeetingCitesProps) {
  const meeting = useMeetingOf(sessionId);
  const { startedAt, lines } = meeting ?? {};
  // Every reply is drawn again when these change: once a minute, not with each line.
  const minutes = useSame(
    useMemo(() => startedAt && lines && firstOfEachMinute(startedAt, lines), [startedAt, lines]),
  );
  const { show } = useStableActions({
    show({ id }: LiveLine) {
      showLine(id);
      if (meeting && !transcriptShown()) onOpen(meeting);
    },
  });
  const cites = useMemo(() => (minutes ? { lines: new Map(minutes), show } : undefined), [minutes, show]);
  return (
    <LiveCitesContext value={cites}>
      <MeetingNotesContext value={meeting?.meetingId}>{children}</MeetingNotesContext>
    </LiveCitesContext>
  );
}

/** The meeting that is being noted just now, if it is that session's. */
export function useMeetingOf(sessionId: string | undefined): LiveMeeting | undefined {
  const { meeting } = useLiveMeeting();
  return sessionId && meeting?.sessionId === sessionId && meeting.state !== 'ended' ? meeting : undefined;
}

function firstOfEachMinute(startedAt: string, lines: readonly LiveLine[]): [string, LiveLine][] {
  const start = Date.parse(startedAt);
  const first = new Map<string, LiveLine>();
  for (const line of lines) {
    const key = clockKey(new Date(start + line.startMs));
    if (!first.has(key)) first.set(key, line);
  }
  return [...first];
}
