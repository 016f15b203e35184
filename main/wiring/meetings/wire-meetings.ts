/** Meetings on this computer: the helper that records them, when it may, and their way to the back end. */
import { app, dialog, Notification, nativeTheme, powerMonitor, systemPreferences } from 'electron';
import { language, t } from '../../../catalogs/app-language.ts';
import type { DesktopCore } from '../../agents/daemon/desktop-core.ts';
import { createRecordFile, type RecordFile } from '../../base/record-file.ts';
import { schedule } from '../../base/schedule.ts';
import { present } from '../../base/values/stored-values.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';
import type { CoreDeps } from '../../bridge/handlers/core.ts';
import type { PageLocation } from '../../bridge/sender-check.ts';
import { createDictationEvents, type DictationEvents } from '../../dictation/helper-events.ts';
import type { LiveTab } from '../../meetings/helper/helper-protocol.ts';
import { helperWords } from '../../meetings/helper/helper-words.ts';
import { createMeetingHost, type MeetingHost } from '../../meetings/host/meeting-host.ts';
import { createMeetingOwners } from '../../meetings/host/meeting-owners.ts';
import { isMeetingAppSetting } from '../../meetings/meeting-app.ts';
import { createMeetingCapture, type MeetingCapture } from '../../meetings/meeting-capture.ts';
import type { MeetingNotesState } from '../../meetings/meeting-notes-state.ts';
import { createMeetingPreferences, type MeetingPreferences } from '../../meetings/meeting-preferences.ts';
import { createMicrophoneExplainer } from '../../meetings/microphone-explainer.ts';
import type { WiredAccountData } from '../account/wire-account-data.ts';
import type { WiredDictation } from '../dictation/wire-dictation.ts';
import type { MainWindows } from '../shell/wire-windows.ts';
import { wireHelper } from './wire-helper.ts';
import type { WiredLive } from './wire-live.ts';
import { wireMeetingPanels } from './wire-meeting-panel.ts';
import { type MeetingUploadSurroundings, wireMeetingUpload } from './wire-meeting-upload.ts';

export interface MeetingsSurroundings extends MeetingUploadSurroundings {
  location: PageLocation;
  signedIn: () => boolean;
  pushFeatures: () => void;
  windows: Pick<MainWindows, 'manager' | 'navigate' | 'showWindows' | 'showMainWindow'>;
  agents: () => {
    core: Pick<DesktopCore, 'getStatus' | 'setMeetingCapture' | 'startMeetingNotes' | 'addMeetingApp'>;
  };
  live: () => Pick<
    WiredLive,
    | 'liveMeetings'
    | 'liveSession'
    | 'sessionNotes'
    | 'hostCallbacks'
    | 'syncLive'
    | 'liveTextUnavailable'
    | 'readingNewest'
  >;
  dictating: () => Pick<WiredDictation, 'dictation' | 'dictationBar'>;
  accountData: () => Pick<WiredAccountData, 'appIcons'>;
}

export interface WiredMeetings {
  /** None where no helper can run. */
  meetingHost: MeetingHost | undefined;
  /** `state` is how meeting notes are set up, for the pages. */
  meetingCapture: MeetingCapture & { state: () => MeetingNotesState };
  meetingPreferences: MeetingPreferences;
  /** Meeting to the account that recorded it. */
  meetingOwners: Pick<RecordFile<string>, 'get'>;
  dictationEvents: DictationEvents;
  dictationCanRun: boolean;
  /** Where the macOS helper lies, if it is there. */
  helperPath: string | undefined;
  reloadMeetingPanels: () => void;
  /** Ends a pause, too. */
  startMeetingNotes: () => void;
  pages: Pick<CoreDeps, 'meetingNotes' | 'meetingApps'>;
}

const run = withoutWaiting('[meeting] a service could not follow a change:');

export function wireMeetings(surroundings: MeetingsSurroundings): WiredMeetings {
  const { platform, inUserData, windows, agents, live, dictating, accountData, pushFeatures } = surroundings;
  const panels = wireMeetingPanels({ ...surroundings, readingNewest: (on) => live().readingNewest(on) });
  const helper = wireHelper({
    ...surroundings,
    canStartMeeting: (): boolean => meetingPreferences.pausedUntil() === null,
    panel: panels.create,
  });
  const dictationEvents = createDictationEvents();
  const meetingOwners = createMeetingOwners(inUserData('meeting-owners.json'));

  const meetingPreferences = createMeetingPreferences({
    path: inUserData('meeting-preferences.json'),
    onChange() {
      meetingCapture.reconcile();
      live().syncLive();
      pushFeatures();
    },
    now: Date.now,
    schedule,
  });
  void app.whenReady().then(() => powerMonitor.on('resume', () => run(meetingPreferences.refresh)));

  const explainer = createMicrophoneExplainer({
    isUndecided: () =>
      // Linux, on which the application can be tried out, has nothing to decide.
      platform !== 'linux' && systemPreferences.getMediaAccessStatus('microphone') === 'not-determined',
    // Windows has no such question: its settings decide.
    askSystem: async () => platform === 'darwin' && systemPreferences.askForMediaAccess('microphone'),
    preferences: meetingPreferences,
    inMeeting: () => Boolean(meetingHost?.status().active),
    startHeld: (bundleId) => meetingHost?.startHeld(bundleId),
    startMeetingNotes,
    changed: pushFeatures,
    showMainWindow: () => windows.showMainWindow(),
  });

  const meetingHost: MeetingHost | undefined =
    helper.meetingSpawn &&
    createMeetingHost({
      spawn: helper.meetingSpawn,
      meetingsAllowed: () => meetingCapture.meetingsAllowed(),
      account: surroundings.accountId,
      owners: meetingOwners,
      apps: createRecordFile(inUserData('meeting-apps.json'), isMeetingAppSetting),
      devices: { get: meetingPreferences.devices, set: meetingPreferences.setDevices },
      ending: { dismissed: meetingPreferences.endingDismissed, close: meetingPreferences.setEndingDismissed },
      copy: () => helperWords(language),
      dark: () => nativeTheme.shouldUseDarkColors,
      ...wireMeetingUpload(surroundings),
      openNoriva,
      openSettings: () => windows.navigate('settings-meetings'),
      permissionNeeded: explainer.permissionNeeded,
      heldCallEnded: explainer.heldCallEnded,
      discardFailed: () =>
        new Notification({ title: 'Noriva', body: t('dialogs.meeting-discard-failed') }).show(),
      reportTrouble: () => undefined,
      live: () => live().hostCallbacks,
      dictation: dictationEvents,
      log: (line) => console.info(line),
      now: Date.now,
      schedule,
    });

  const meetingCapture = createMeetingCapture({
    signedIn: surroundings.signedIn,
    allowed: () => meetingHost !== undefined,
    dictation: () => dictating().dictation.wantsHelper(),
    paused: () => meetingPreferences.pausedUntil() !== null,
    core: () => agents().core,
    onChange() {
      meetingHost?.syncMeetings();
      pushFeatures();
      run(dictating().dictationBar.sync);
    },
  });

  function startMeetingNotes(): void {
    meetingPreferences.resume();
    agents().core.startMeetingNotes();
  }

  function openNoriva(tab?: LiveTab): void {
    const meetingId = live().liveMeetings.current()?.meetingId;
    const liveTab = meetingId !== undefined && tab ? { meetingId, tab } : undefined;
    const { manager, navigate, showWindows } = windows;
    if (manager.all().length === 0) {
      showWindows({ section: 'sessions', ...(meetingId && { selectedId: 'live-meeting' }) }, liveTab);
    } else if (liveTab) navigate({ liveMeeting: liveTab });
    else navigate(meetingId ? 'live-meeting' : 'sessions');
  }

  function meetingNotesState(): MeetingNotesState {
    const liveTextUnavailable = live().liveTextUnavailable();
    return present({
      pausedUntil: meetingPreferences.pausedUntil() ?? undefined,
      transcribe: meetingPreferences.transcribe() ?? (liveTextUnavailable ? 'after' : 'live'),
      explain: explainer.explain(),
      devices: meetingPreferences.devices(),
      inputs: meetingHost?.status().inputs ?? [],
      liveTextUnavailable,
      appAudioUnavailable: helper.appAudioUnavailable || undefined,
    });
  }

  async function addMeetingApp(): Promise<void> {
    const parent = windows.manager.focused()?.native;
    const question = meetingAppQuestion(platform);
    const chosen = await (parent ? dialog.showOpenDialog(parent, question) : dialog.showOpenDialog(question));
    const [path] = chosen.filePaths;
    if (path && !chosen.canceled) agents().core.addMeetingApp(path);
  }

  return {
    meetingHost,
    meetingCapture: { ...meetingCapture, state: meetingNotesState },
    meetingPreferences,
    meetingOwners,
    dictationEvents,
    dictationCanRun: helper.dictationCanRun,
    helperPath: helper.helperPath,
    reloadMeetingPanels: panels.reloadMeetingPanels,
    startMeetingNotes,
    pages: {
      meetingNotes: {
        start: startMeetingNotes,
        resume: meetingPreferences.resume,
        setTranscribe: meetingPreferences.setTranscribe,
        setDevices: (devices) => meetingHost?.setDevices(devices),
        answerExplainer: explainer.answerExplainer,
      },
      meetingApps: { add: addMeetingApp, icon: (path) => accountData().appIcons.icon(path) },
    },
  };
}

function meetingAppQuestion(platform: NodeJS.Platform): Electron.OpenDialogOptions {
  const isWindows = platform === 'win32';
  return {
    title: t('dialogs.meeting-app'),
    buttonLabel: t('dialogs.add-app'),
    defaultPath: isWindows ? (process.env.ProgramFiles ?? 'C:\\Program Files') : '/Applications',
    filters: [{ name: t('dialogs.applications'), extensions: [isWindows ? 'exe' : 'app'] }],
    properties: ['openFile'],
  };
}
