import type { MeetingPanel } from '../../live/panel/panel-messages.ts';

/** A panel that shows nothing and in which nobody does anything. */
export function absentPanel(): MeetingPanel {
  const nothing = () => undefined;
  return {
    show: nothing,
    pageInFront: nothing,
    placePill: nothing,
    live: nothing,
    level: nothing,
    notes: nothing,
    ask: nothing,
    askAdded: nothing,
    forget: nothing,
    flushNotes: async () => undefined,
    onAction: nothing,
    onMeeting: nothing,
    close: nothing,
  };
}
