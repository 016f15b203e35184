/** The newest line that the person read in the floating panel, so that the main window doesn't call it missed. */
import type { LiveMeeting } from '../live-meeting.ts';

export interface PanelSeen {
  reading: (on: boolean, meeting: LiveMeeting | null) => void;
  update: (meeting: LiveMeeting | null) => void;
  stamp: (meeting: LiveMeeting | null) => LiveMeeting | null;
}

export function createPanelSeen(): PanelSeen {
  let isReading = false;
  let mark: { meetingId: string; lineId: string } | undefined;

  function update(meeting: LiveMeeting | null): void {
    const newest = meeting?.lines.at(-1);
    if (isReading && meeting && newest) mark = { meetingId: meeting.meetingId, lineId: newest.id };
  }

  return {
    reading(on, meeting) {
      isReading = on;
      update(meeting);
    },
    update,
    stamp: (meeting) =>
      meeting && mark?.meetingId === meeting.meetingId
        ? { ...meeting, panelSeenThrough: mark.lineId }
        : meeting,
  };
}
