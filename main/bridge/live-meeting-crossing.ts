/**
 * Pages are given the whole live meeting at every change, and most changes are a grey word beside thousands of lines
 * that stayed as they were. Copying those for every window ten times a second would be nearly all that the core does
 * in a long meeting. So lines cross only when they changed, and the page puts them back: its bridge would copy them.
 */
import type { LiveLine, LiveMeeting } from '../live/live-meeting.ts';

export type CrossingMeeting = (LiveMeeting & { sameLines?: true }) | null;

/** The core's side. All that it answers must be sent to all windows. */
export function leavingOutSameLines(): (meeting: LiveMeeting | null) => CrossingMeeting {
  let sent: LiveLine[] | undefined;
  return (meeting) => {
    if (meeting && meeting.lines === sent) return { ...meeting, lines: [], sameLines: true };
    sent = meeting?.lines;
    return meeting;
  };
}

/** The page's side, within the page itself. One that began to listen after the lines crossed asks for them. */
export function puttingLinesBack(
  read: () => Promise<LiveMeeting | null>,
  tell: (meeting: LiveMeeting | null) => void,
): (crossed: CrossingMeeting) => void {
  let lines: LiveLine[] | undefined;
  let waiting: LiveMeeting | undefined;

  function show(meeting: LiveMeeting | null): void {
    lines = meeting?.lines;
    waiting = undefined;
    tell(meeting);
  }

  async function ask(): Promise<void> {
    const whole = await read().catch(() => null);
    if (waiting && whole?.meetingId === waiting.meetingId) show({ ...waiting, lines: whole.lines });
    waiting = undefined;
  }

  return (crossed) => {
    if (!crossed?.sameLines) return show(crossed);
    const { sameLines: _, ...meeting } = crossed;
    if (lines) return show({ ...meeting, lines });
    if (!waiting) void ask();
    waiting = meeting;
  };
}
