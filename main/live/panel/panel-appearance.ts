/** What a state looks like. The core sizes the window by this, and the page draws by it. */
import { activeSourceWarning, type PanelState } from './panel-messages.ts';

export type PanelAppearance = 'hidden' | 'pill' | 'card' | 'open';

export function appearanceOf(state: PanelState, expanded: boolean): PanelAppearance {
  switch (state.kind) {
    case 'hidden':
      return 'hidden';
    case 'meeting':
      if (expanded) return 'open';
      // Lost sound matters more than another call.
      return state.otherCall && !activeSourceWarning(state) ? 'card' : 'pill';
    case 'ending':
      return expanded && state.meeting ? 'open' : 'card';
    default:
      return 'card';
  }
}

/** The meeting whose words the panel takes: the one under way, or the one that ended while it is open. */
export function shownMeetingId(state: PanelState, expanded: boolean): string | undefined {
  const isEndedPanel = state.kind === 'ending' && appearanceOf(state, expanded) === 'open';
  return state.kind === 'meeting' || isEndedPanel ? state.meetingId : undefined;
}
