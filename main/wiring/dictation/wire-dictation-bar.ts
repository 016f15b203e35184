/** The floating dictation bar: its page, the meeting notes that it starts, and where it leads in the main window. */
import { createRecordFile } from '../../base/record-file.ts';
import { schedule } from '../../base/schedule.ts';
import type { PageLocation } from '../../bridge/sender-check.ts';
import type { DictationAudience } from '../../dictation/bar/audience.ts';
import type { BarOpenTarget } from '../../dictation/bar/bar-bridge.ts';
import { isBarDock } from '../../dictation/bar/bar-layout.ts';
import { createBarWindow, displays } from '../../dictation/bar/bar-window.ts';
import { createDictationBar, type DictationBar } from '../../dictation/bar/dictation-bar.ts';
import type { DictationService } from '../../dictation/dictation-service.ts';
import { literal } from '../../shell/menus/system-terms.ts';
import type { NavigationTarget } from '../../shell/windows/navigation-target.ts';
import { bridgeScript, pageAddress } from '../../shell/windows/page-location.ts';
import type { WiredMeetings } from '../meetings/wire-meetings.ts';
import type { MainWindows } from '../shell/wire-windows.ts';

export interface DictationBarSurroundings {
  platform: NodeJS.Platform;
  inUserData: (...path: string[]) => string;
  location: PageLocation;
  isQuitting: () => boolean;
  windows: Pick<MainWindows, 'navigate'>;
  dictation: DictationService;
  audience: DictationAudience;
  meetings: Pick<WiredMeetings, 'meetingHost' | 'meetingCapture' | 'startMeetingNotes'>;
  isMeetingLive: () => boolean;
}

const BAR_OPEN_ROUTES = {
  noriva: 'noriva',
  history: 'dictation',
  ring: 'ring',
  settings: 'settings',
} as const satisfies Record<BarOpenTarget, NavigationTarget>;

const MIDDLE_OF_EDGE = 0.5;

export function wireDictationBar(surroundings: DictationBarSurroundings): DictationBar {
  const { platform, inUserData, location, isQuitting, windows, dictation, audience, meetings } = surroundings;
  const page = {
    platform,
    url: pageAddress(location, 'dictation-bar/index.html'),
    bridgeScript: bridgeScript('dictation-bar'),
  };
  const bar = createDictationBar({
    platform,
    createWindow: (owner) => createBarWindow(page, owner),
    displays,
    audience,
    dictation,
    docks: createRecordFile(inUserData('dictation-bar.json'), isBarDock),
    meetingNotes: {
      available: meetings.meetingCapture.isOn,
      live: surroundings.isMeetingLive,
      start: meetings.startMeetingNotes,
      place: (dock, display) => meetings.meetingHost?.placePill(dock, MIDDLE_OF_EDGE, display),
    },
    open: (target) => windows.navigate(BAR_OPEN_ROUTES[target]),
    menuText: literal,
    now: Date.now,
    schedule,
  });

  return {
    ...bar,
    // A quit waits until every window has closed: one that is made again meanwhile would hold it up for good.
    sync: () => (isQuitting() ? undefined : bar.sync()),
  };
}
