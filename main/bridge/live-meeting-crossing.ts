/**
 * Pages are given the whole live meeting at every change, and most changes are a grey word beside thousands of lines
 * that stayed as they were. Copying those for every window ten times a second would be nearly all that the core does
 * in a long meeting. So only the lines from the first new one on cross, and the page puts the others back: its bridge
 * would copy them.
 */
import type { LiveLine, LiveMeeting } from '../live/live-meeting.ts';

/** Its lines follow so many of those that the page has. */
export type CrossingMeeting = (LiveMeeting & { sameLines?: number }) | null;

/** The core's side. All that it answers must be sent to all windows. */
export function leavingOutSameLines(): (meeting: LiveMeeting | null) => CrossingMeeting {
  let sent: LiveLine[] = [];
  return (meeting) => {
    const lines = meeting?.lines ?? [];
    const sameLines = sameAtStart(lines, sent);
    sent = lines;
    return meeting && sameLines > 0 ? { ...meeting, lines: lines.slice(sameLines), sameLines } : meeting;
  };
}

/** Lines are never changed in place. */
function sameAtStart(lines: readonly LiveLine[], before: readonly LiveLine[]): number {
  const firstNew = lines === before ? -1 : lines.findIndex((line, place) => line !== before[place]);
  return firstNew === -1 ? lines.length : firstNew;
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
    const { sameLines, ...meeting } = crossed;
    if (lines) return show({ ...meeting, lines: [...lines.slice(0, sameLines), ...meeting.lines] });
    if (!waiting) void ask();
    waiting = meeting;
  };
}
