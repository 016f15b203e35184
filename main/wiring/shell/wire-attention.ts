/** Everything that tells a person that something needs them, and that keeps quiet when it had better. */
import { app, type NativeImage, Notification, nativeImage, powerMonitor } from 'electron';
import { language } from '../../../catalogs/app-language.ts';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { CONTEXT_LAYER } from '../../account/feature-flags.ts';
import { elapsed, schedule } from '../../base/schedule.ts';
import type { HourCycle } from '../../bridge/tables/bridge-object.ts';
import { oncePerTurn } from '../../chat/once-per-turn.ts';
import type { Library } from '../../library/library.ts';
import { badgeBitmap } from '../../shell/attention/badge-picture.ts';
import { createBannerPoster } from '../../shell/attention/banner-poster.ts';
import { createNeedsYou } from '../../shell/attention/needs-you.ts';
import { createNotesReady } from '../../shell/attention/notes-ready.ts';
import { createNotificationPermission } from '../../shell/attention/notification-permission.ts';
import { createPresence } from '../../shell/attention/presence.ts';
import { createQuietBanners } from '../../shell/attention/quiet-banners.ts';
import { createTaskbarBadge } from '../../shell/attention/taskbar-badge.ts';
import {
  createRequestNotifier,
  createTurnNotifier,
  type NotifierDeps,
} from '../../shell/attention/turn-banners.ts';
import type { Experiments } from '../../shell/features/experiments.ts';
import type { Route } from '../../shell/windows/window-tabs.ts';
import type { WiredAccountData } from '../account/wire-account-data.ts';
import type { WiredAgents } from '../agents/wire-agents.ts';
import type { WiredMeetings } from '../meetings/wire-meetings.ts';
import type { MainWindows } from './wire-windows.ts';

export interface AttentionSurroundings {
  platform: NodeJS.Platform;
  hourCycle: { last: () => HourCycle | undefined };
  inUserData: (...path: string[]) => string;
  windows: Pick<MainWindows, 'manager' | 'send' | 'showWindows' | 'showMainWindow' | 'navigate'>;
  signedIn: () => boolean;
  api: Pick<QuarroApi, 'suggestNextMessage'>;
  accountId: () => Promise<string | undefined>;
  experiments: Pick<Experiments, 'flags' | 'tovraGadget'>;
  accountData: () => Pick<WiredAccountData, 'todoSettings' | 'people'>;
  refreshMenus: () => void;
  settings: () => { general: { changed: () => void } };
  agents: () => Pick<WiredAgents, 'core' | 'agentsStatus'>;
  library: Pick<Library, 'listTodos' | 'listSessions'>;
  meetings: Pick<WiredMeetings, 'meetingCapture' | 'meetingHost'>;
}

export type WiredAttention = ReturnType<typeof wireAttention>;

export function wireAttention(surroundings: AttentionSurroundings) {
  const { inUserData, windows, api, experiments, agents, library, accountData } = surroundings;
  const { meetingCapture, meetingHost } = surroundings.meetings;
  const taskbarBadge = createApplicationBadge(surroundings.platform);
  const status = () => agents().core.getStatus();
  let notificationsRefused = false;

  const banners = createBannerPoster({
    make: (copy) => new Notification(copy),
    delivered(shown) {
      const wasRefused = notificationsRefused;
      notificationsRefused = !shown;
      if (notificationsRefused !== wasRefused) surroundings.settings().general.changed();
    },
  });
  const notificationPermission = createNotificationPermission({
    markerPath: inUserData('notifications-asked'),
    isSupported: () => Notification.isSupported(),
  });

  const needsYou = createNeedsYou({
    signedIn: surroundings.signedIn,
    status,
    plans: () => agents().agentsStatus.get().plans ?? [],
    todos: () => library.listTodos(['open', 'working', 'waiting']),
    collection: () => accountData().todoSettings.getCollection(),
    persons: async () =>
      experiments.flags()[CONTEXT_LAYER] === true ? accountData().people.list() : undefined,
    onChange(count) {
      taskbarBadge.setBadgeCount(count);
      windows.send('needsYouChanged', count);
    },
    onList: (items) => windows.send('needsYouListChanged', items),
    refreshTray: surroundings.refreshMenus,
  });

  const quietBanners = createQuietBanners({
    ...banners,
    inMeeting: () => status().meeting.active !== null,
    openNoriva: windows.showMainWindow,
  });
  const presence = createPresence({
    state: (seconds) => powerMonitor.getSystemIdleState(seconds),
    power: powerMonitor,
    onChange: (idle) => windows.send('presenceChanged', idle),
    schedule,
  });

  /** A window that is made for it opens there; one that is open is led there. */
  function openAt(route: Route, target: { conversation: string } | { session: string }): void {
    if (windows.manager.all().length === 0) windows.showWindows(route);
    else windows.navigate(target);
  }

  const openThread = (sessionId: string) =>
    openAt({ section: 'noriva', conversationId: sessionId }, { conversation: sessionId });

  const notifying: NotifierDeps = {
    enabled: notificationPermission.ready,
    idle: presence.idle,
    focusedRoute: windows.manager.focusedRoute,
    show: quietBanners.post,
    open: openThread,
  };

  return {
    taskbarBadge,
    needsYou,
    presence,
    quietBanners,
    notificationPermission,
    notificationsRefused: () => notificationsRefused,
    openThread,
    notifyTurnEnd: createTurnNotifier({
      ...notifying,
      enabled: (provider) =>
        (provider !== 'tovra' || experiments.tovraGadget()) && notificationPermission.ready(),
    }),
    notifyRequests: createRequestNotifier(notifying),
    notesReady: createNotesReady({
      ...notifying,
      sessions: () => library.listSessions('recording'),
      enabled: () => meetingCapture.isOn() && notificationPermission.ready(),
      open: (sessionId) => openAt({ section: 'sessions', selectedId: sessionId }, { session: sessionId }),
      outcome: (meetingId, outcome) => meetingHost?.notesOutcome(meetingId, outcome),
      elapsed,
      hourCycle: surroundings.hourCycle.last,
    }),

    /** What pages ask. */
    pageNeedsYou: { get: needsYou.count, list: needsYou.items },
    pageSuggestions: {
      nextMessage: oncePerTurn({
        ask: api.suggestNextMessage,
        language: () => language,
        account: surroundings.accountId,
      }),
    },
  };
}

/** Where the number stands: on the windows' buttons in the taskbar of Windows, elsewhere on the application's icon. */
function createApplicationBadge(platform: NodeJS.Platform) {
  if (platform === 'win32') return createTaskbarBadge({ image: badgeImage });
  return { setBadgeCount: (count: number) => void app.setBadgeCount(count), add() {} };
}

function badgeImage(label: string): NativeImage {
  const image = nativeImage.createFromBitmap(badgeBitmap(label, 16), { width: 16, height: 16 });
  image.addRepresentation({ scaleFactor: 2, width: 32, height: 32, buffer: badgeBitmap(label, 32) });
  return image;
}
