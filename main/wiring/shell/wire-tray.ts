/** The tray item, from which the application can be reached while none of its windows is open. */
import { app, type BrowserWindow } from 'electron';
import type { AgentsStatus } from '../../agents/computer/agents-status.ts';
import { type Scheduled, schedule } from '../../base/schedule.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';
import type { HourCycle } from '../../bridge/tables/bridge-object.ts';
import type { DictationPrefs } from '../../dictation/dictation-prefs.ts';
import { formatKeySpec } from '../../dictation/keys/key-label.ts';
import type { PauseLength } from '../../meetings/meeting-preferences.ts';
import type { AppShortcuts } from '../../shell/shortcuts/app-shortcuts.ts';
import type { Attention, ProposedPlan } from '../../shell/tray/attention-rows.ts';
import { type DictationMenuState, dictationMenu } from '../../shell/tray/dictation-menu.ts';
import type { TrayActions } from '../../shell/tray/tray-actions.ts';
import { createTrayItem, type TrayItem } from '../../shell/tray/tray-item.ts';
import { buildTrayMenu, type TrayContext, type TrayStatus } from '../../shell/tray/tray-menu.ts';
import { agentIcons, imageOf, TAKING_NOTES_ICON, type TrayVariant } from '../../shell/tray/tray-pictures.ts';
import type { UpdateMenuItem } from '../../shell/updates/updater.ts';
import type { NavigationTarget } from '../../shell/windows/navigation-target.ts';

export interface TraySurroundings {
  platform: NodeJS.Platform;
  hourCycle: { last: () => HourCycle | undefined };
  inUserData: (...path: string[]) => string;
  windows: { showMainWindow: () => unknown; navigate: (to: NavigationTarget) => void };
  refreshMenus: () => void;
  /** How many things wait for the person. */
  needsYou: () => number;
  openConversation: (sessionId: string) => void;
  shortcuts: Pick<AppShortcuts, 'accelerator' | 'status'>;
  dictation: {
    menu: () => DictationMenuState;
    toggle: () => unknown;
    pasteLast: () => unknown;
    setPrefs: (change: Pick<DictationPrefs, 'microphone'>) => unknown;
  };
  /** The agents and the meetings of this computer. */
  core: { getStatus: () => TrayStatus };
  agentsStatus: { get: () => Pick<AgentsStatus, 'devices' | 'plans'> };
  /** Tovra's running chats. */
  tovraWorking: () => Attention['tovra'];
  meetingCapture: { isOn: () => boolean };
  meetingPreferences: {
    pausedUntil: () => number | null;
    pause: (length: PauseLength) => unknown;
    resume: () => unknown;
  };
  meetingHost: { end: () => unknown } | undefined;
  /** Ends a pause, too. */
  startMeetingNotes: () => unknown;
}

const run = withoutWaiting('[tray] could not do what was chosen:');

export function wireTray(surroundings: TraySurroundings) {
  const { platform, inUserData, windows, refreshMenus, needsYou, shortcuts } = surroundings;
  const { core, agentsStatus, tovraWorking, meetingCapture, meetingPreferences, dictation } = surroundings;
  const actions = trayActions(surroundings);
  let item: TrayItem | undefined;
  let nextSecond: Scheduled | undefined;
  let icons: Pick<TrayContext, 'takingNotesIcon' | 'agentIcons'> | undefined;

  function context(): TrayContext {
    icons ??= { takingNotesIcon: imageOf(TAKING_NOTES_ICON), agentIcons: agentIcons() };
    const { devices, plans = [] } = agentsStatus.get();
    const pausedUntil = meetingPreferences.pausedUntil() ?? undefined;
    return {
      ...icons,
      platform,
      now: Date.now(),
      pausedUntil,
      hourCycle: pausedUntil === undefined ? undefined : surroundings.hourCycle.last(),
      openShortcut: shortcuts.status('open') === 'on' ? shortcuts.accelerator('open') : null,
      meetingCapture: meetingCapture.isOn(),
      meetingShortcut: {
        accelerator: shortcuts.accelerator('meeting'),
        taken: shortcuts.status('meeting') === 'unavailable',
      },
      dictation: dictationMenu(dictation.menu(), (key) => formatKeySpec(key, platform)),
      needsYou: needsYou(),
      plans: plans.filter(({ status }) => status === 'proposed').map(rowOfPlan),
      tovra: tovraWorking(),
      agentDevices: devices,
    };
  }

  /** The item is for an update that can be installed. */
  function refresh(updateItem: UpdateMenuItem | undefined): void {
    if (!item) return;
    const status = core.getStatus();
    const around = context();
    const menu = buildTrayMenu(status, actions, updateItem, around);
    item.show(trayIconVariant(status, around.needsYou), menu);
    nextSecond?.cancel();
    // The menu may open at any moment, and nobody is told.
    if (status.meeting.active) nextSecond = schedule(() => refresh(updateItem), 1000);
  }

  return {
    refresh,

    /** For when the platform is ready. */
    open(systemWindow?: BrowserWindow): void {
      item = createTrayItem({
        platform,
        inUserData,
        systemWindow,
        showWindows: windows.showMainWindow,
        redrawn: refreshMenus,
      });
    },
  };
}

/** Whether something goes on that the person should know of. */
function trayIconVariant({ meeting }: TrayStatus, needsYou: number): TrayVariant {
  return meeting.active || needsYou > 0 ? 'active' : 'idle';
}

function rowOfPlan({ id, sessionId, steps }: NonNullable<AgentsStatus['plans']>[number]): ProposedPlan {
  return { id, sessionId, steps: steps.length };
}

function trayActions(surroundings: TraySurroundings): TrayActions {
  const { windows, openConversation, startMeetingNotes } = surroundings;
  const { meetingPreferences, meetingHost, dictation } = surroundings;
  return {
    openNoriva: windows.showMainWindow,
    openPlan: (plan) => windows.navigate({ plan }),
    openConversation,
    openNeedsYou: () => windows.navigate('needs-you'),
    openSettings: (page) => windows.navigate(page ? 'settings-meetings' : 'settings'),
    quit: () => app.quit(),
    startMeetingNotes: () => run(startMeetingNotes),
    endMeeting: () => run(() => meetingHost?.end()),
    pauseMeetingNotes: (length) => run(() => meetingPreferences.pause(length)),
    resumeMeetingNotes: () => run(() => meetingPreferences.resume()),
    startDictation: () => run(() => dictation.toggle()),
    pasteLastDictation: () => run(() => dictation.pasteLast()),
    openDictationHistory: () => windows.navigate('dictation'),
    setDictationMicrophone: (microphone) => run(() => dictation.setPrefs({ microphone })),
  };
}
