/** The one place from which a meeting's changes go out. */
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import type { Now } from '../../base/schedule.ts';
import type { LiveMeeting, LivePanelUpdate } from '../live-meeting.ts';
import type { LiveSessionView } from '../session/live-view.ts';
import type { LiveMeetingState } from './meeting-state.ts';
import { panelOf, panelOff, sessionView } from './views.ts';

export interface Audiences {
  /** To the pages; null when there is no meeting. */
  emit: (meeting: LiveMeeting | null) => void;
  panel: (update: LivePanelUpdate) => void;
  session: { changed: (view: LiveSessionView) => void; withdrawn: (meetingId: string) => void };
}

interface PublisherDeps extends Audiences {
  isCurrent: (meeting: LiveMeetingState) => boolean;
  snapshotOf: (meeting: LiveMeetingState) => LiveMeeting;
  log: (line: string) => void;
  elapsed: Now;
}

export interface Publisher {
  publish: (meeting: LiveMeetingState) => void;
  /** Until the release, changes are only noted: one segment's many events are one change. */
  hold: () => void;
  release: () => void;
  /** The panel shows no live text for this meeting. */
  turnPanelOff: (meetingId: string) => void;
  /** The next update goes to the panel, whatever it was sent before. */
  forgetPanel: () => void;
}

export function createPublisher(deps: PublisherDeps): Publisher {
  const held = new Set<LiveMeetingState>();
  const unmirrored = new WeakSet<LiveMeetingState>();
  let isHolding = false;
  let lastPanel = '';

  function publish(meeting: LiveMeetingState): void {
    if (isHolding) {
      held.add(meeting);
      return;
    }
    const { owner, paused } = meeting;
    if (!owner) return;
    const shown = deps.snapshotOf(meeting);
    const blink = meeting.grey.blinks({ lines: shown.lines.length, paused, at: deps.elapsed() });
    if (blink) deps.log(blink);
    mirror(meeting, sessionView(meeting, owner, shown));
    if (!deps.isCurrent(meeting)) return;
    deps.emit(shown);
    if (!meeting.ending) tellPanel(panelOf(meeting, shown));
  }

  /** The live session's bookkeeping fails loudly while its file can't be read. People still see their meeting. */
  function mirror(meeting: LiveMeetingState, view: LiveSessionView): void {
    try {
      deps.session.changed(view);
    } catch (failure) {
      if (unmirrored.has(meeting)) return;
      unmirrored.add(meeting);
      deps.log(`[live] the live session could not follow the meeting (${describeError(failure)})`);
    }
  }

  function tellPanel(update: LivePanelUpdate): void {
    const text = JSON.stringify(update);
    if (text === lastPanel) return;
    lastPanel = text;
    deps.panel(update);
  }

  return {
    publish,
    hold() {
      isHolding = true;
    },
    release() {
      isHolding = false;
      const changed = [...held];
      held.clear();
      for (const meeting of changed) publish(meeting);
    },
    turnPanelOff: (meetingId) => tellPanel(panelOff(meetingId)),
    forgetPanel() {
      lastPanel = '';
    },
  };
}
