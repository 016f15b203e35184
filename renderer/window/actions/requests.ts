/** What the window is asked to bring up besides its pages: its sheets, the palette, a place within a screen. */
import { LIVE_MEETING_ID } from '../../../main/live/live-page.ts';
import type { LiveTab } from '../../../main/shell/windows/window-tabs.ts';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import { liveMeetingNow } from '../../kit/live/live-meeting.ts';
import type { Elsewhere } from '../../kit/platform.ts';
import { showLiveTab } from '../../sessions/live/live-tab.ts';
import type { ShellState } from '../state/shell-state.ts';
import type { Surroundings } from './surroundings.ts';

export function createRequests({ api, tab, state, now }: Surroundings) {
  return {
    search: () => state.change({ searching: true }),
    endSearch: () => state.change({ searching: false }),
    setUpAgents: () => state.change({ settingUp: true }),
    endSetUp: () => state.change({ settingUp: false }),
    reportShown: (shownItem?: AskItem) => state.change({ shownItem }),

    openNeedsYou() {
      state.change({ showNeedsYou: true });
      tab.navigate({ section: 'todos' });
    },
    needsYouShown: () => state.change({ showNeedsYou: false }),

    reviewPlan(showPlan: NonNullable<ShellState['showPlan']>) {
      state.change({ showPlan });
      tab.showTopic();
    },
    planShown: () => state.change({ showPlan: undefined }),

    /** A meeting that is being noted has a session already, and the list shows it under that. */
    openLiveTab(livePanelRequest: LiveTab) {
      state.change({ livePanelRequest });
      showLiveTab(livePanelRequest);
      const meeting = liveMeetingNow();
      const noted = meeting?.state === 'ended' ? undefined : meeting?.sessionId;
      tab.jumpTo({ section: 'sessions', selectedId: noted ?? LIVE_MEETING_ID });
    },

    openMeeting(how?: Elsewhere) {
      // In its first moments the sidebar knows of a meeting that this window has heard nothing of yet.
      const meeting = liveMeetingNow();
      const isLive = !meeting?.sessionId || meeting.state !== 'ended';
      const page = { section: 'sessions', selectedId: isLive ? LIVE_MEETING_ID : undefined } as const;
      if (how) tab.openPageElsewhere(page, how);
      else tab.navigate(page);
    },

    /** The page begins afresh, also when it is shown already. */
    visitSettings(page: string) {
      state.change(({ settingsVisit }) => ({ settingsVisit: settingsVisit + 1 }));
      tab.openSettings(page);
    },

    openRingSetup() {
      if (!now().hasRing) return;
      state.change({ ringFailed: false });
      api.dictation.openRingSetup().catch(() => state.change({ ringFailed: true }));
    },
  };
}
