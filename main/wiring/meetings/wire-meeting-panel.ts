/** The floating panel of Windows, over the platform's windows and displays. */
import { app, screen } from 'electron';
import { schedule } from '../../base/schedule.ts';
import type { PageLocation } from '../../bridge/sender-check.ts';
import { createMeetingPanel, type ReloadablePanel } from '../../live/panel/meeting-panel.ts';
import type { MeetingPanel } from '../../live/panel/panel-messages.ts';
import { createPanelWindows } from '../../live/panel/panel-windows.ts';
import { bridgeScript, pageAddress } from '../../shell/windows/page-location.ts';

export interface MeetingPanelSurroundings {
  inUserData: (...path: string[]) => string;
  location: PageLocation;
  readingNewest: (reading: boolean) => void;
}

export interface WiredMeetingPanels {
  /** Each run of the helper makes one, and closes it at its end. */
  create: () => MeetingPanel;
  reloadMeetingPanels: () => void;
}

export function wireMeetingPanels(surroundings: MeetingPanelSurroundings): WiredMeetingPanels {
  const { inUserData, location, readingNewest } = surroundings;
  let current: ReloadablePanel | undefined;

  return {
    create() {
      current = createMeetingPanel({
        windows: createPanelWindows({
          panelUrl: pageAddress(location, 'meeting-panel/index.html'),
          tooltipUrl: pageAddress(location, 'meeting-panel/tooltip.html'),
          bridgeScript: bridgeScript('meeting-panel'),
        }),
        displays: {
          all: () => screen.getAllDisplays(),
          primary: () => screen.getPrimaryDisplay(),
          matching: (frame) => screen.getDisplayMatching(frame),
          underPointer: () => screen.getDisplayNearestPoint(screen.getCursorScreenPoint()),
          fromPhysical: (frame) => screen.screenToDipRect(null, frame),
        },
        iconOf: async (path) => (await app.getFileIcon(path, { size: 'normal' })).toDataURL(),
        placementFile: inUserData('meeting-pill.json'),
        readingNewest,
        now: Date.now,
        schedule,
      });
      return current;
    },
    reloadMeetingPanels: () => current?.reload(),
  };
}
