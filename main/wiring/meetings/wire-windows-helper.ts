/** The helper of Windows, which runs inside the core, with what it needs of the system. */
import { randomUUID } from 'node:crypto';
import { app, Notification, powerMonitor, shell } from 'electron';
import { t } from '../../../catalogs/app-language.ts';
import { elapsed, schedule } from '../../base/schedule.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';
import type { PageLocation } from '../../bridge/sender-check.ts';
import type { MeetingPanel } from '../../live/panel/panel-messages.ts';
import { createMeetingHistory } from '../../meetings/meeting-logs.ts';
import { createMicUsageReader } from '../../meetings/windows/calls/mic-usage.ts';
import { createCaptureRecorder } from '../../meetings/windows/recorder/capture-window.ts';
import {
  hasProcessLoopback,
  launchSystemAudio,
  systemAudioEntry,
} from '../../meetings/windows/recorder/system-audio.ts';
import { createWindowsMeetingHelper, type WindowsHelperDeps } from '../../meetings/windows/windows-helper.ts';
import { bridgeScript, pageAddress } from '../../shell/windows/page-location.ts';

const POLL_MS = 2_000;
/** On a slow computer a virus scanner goes through the program first, and without it nothing is recorded. */
const SYSTEM_AUDIO_START_MS = 20_000;

export interface WindowsHelperSurroundings {
  inUserData: (...path: string[]) => string;
  location: PageLocation;
  /** False while meeting notes are paused. */
  canStartMeeting: () => boolean;
  /** Makes the floating panel, once for each run of the helper. */
  panel: () => MeetingPanel;
}

const log = (line: string) => console.info(`[meeting] ${line}`);
const run = withoutWaiting('[meeting] the system refused:');

export function wireWindowsHelper(
  { inUserData, location, canStartMeeting, panel }: WindowsHelperSurroundings,
  dictation: WindowsHelperDeps['dictation'],
) {
  const { resourcesPath, pid } = process;
  const windowsRelease = process.getSystemVersion();
  const systemAudioExe = systemAudioEntry({
    isPackaged: app.isPackaged,
    appPath: app.getAppPath(),
    resourcesPath,
  });
  const systemAudio = systemAudioExe === undefined ? undefined : () => launchSystemAudio(systemAudioExe, log);
  const appAudio = systemAudio !== undefined && hasProcessLoopback(windowsRelease);
  const capturePage = {
    url: pageAddress(location, 'meeting-capture/index.html'),
    bridgeScript: bridgeScript('meeting-capture'),
  };

  const meetingSpawn = createWindowsMeetingHelper({
    dataDirectory: inUserData('meetings'),
    // Dictation needs the helper too: meeting work waits until the host allows it.
    meetings: false,
    canStartMeeting,
    recorder: () =>
      createCaptureRecorder(capturePage, {
        systemAudio,
        systemAudioStartTimeoutMs: SYSTEM_AUDIO_START_MS,
        windowsRelease,
        pid,
        schedule,
        log,
      }),
    panel,
    dictation,
    async remux(...given) {
      const { remuxOpusWebm } = await import('../../meetings/windows/folders/remux.ts');
      return remuxOpusWebm(...given);
    },
    detection: { ...createMicUsageReader(), intervalMs: POLL_MS, ownExe: app.getPath('exe') },
    appAudio,
    power: {
      onSuspend(listener) {
        powerMonitor.on('suspend', listener);
        return () => powerMonitor.off('suspend', listener);
      },
      onResume(listener) {
        powerMonitor.on('resume', listener);
        return () => powerMonitor.off('resume', listener);
      },
    },
    openExternal: (url) => run(() => shell.openExternal(url)),
    diskFull: () => new Notification({ title: 'Noriva', body: t('dialogs.meeting-disk-full') }).show(),
    log,
    history: createMeetingHistory(inUserData('meeting-history.log')),
    newId: randomUUID,
    now: Date.now,
    elapsed,
    schedule,
  });

  return { meetingSpawn, appAudioUnavailable: !appAudio };
}
