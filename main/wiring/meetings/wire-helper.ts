/** Which helper this computer has for meetings and dictation: a program on macOS, its twin in the core on Windows. */
import { app, clipboard, shell, systemPreferences } from 'electron';
import { elapsed, schedule } from '../../base/schedule.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';
import type { PermissionState } from '../../dictation/dictation-permissions.ts';
import { inputEntry, launchInput } from '../../dictation/windows/input-program.ts';
import {
  createWindowsDictation,
  type WindowsDictationDeps,
} from '../../dictation/windows/windows-dictation.ts';
import { createWindowsInput } from '../../dictation/windows/windows-input.ts';
import { createHelperLauncher, helperEntry } from '../../meetings/helper/helper-launcher.ts';
import type { SpawnHelper } from '../../meetings/helper/helper-protocol.ts';
import { type WindowsHelperSurroundings, wireWindowsHelper } from './wire-windows-helper.ts';

export interface HelperSurroundings extends WindowsHelperSurroundings {
  platform: NodeJS.Platform;
}

export interface WiredHelper {
  /** Without one, neither meetings nor dictation run here. */
  meetingSpawn: SpawnHelper | undefined;
  /** Where the macOS program lies. */
  helperPath: string | undefined;
  dictationCanRun: boolean;
  /** The sound of a single application can't be recorded. */
  appAudioUnavailable: boolean;
}

const log = (line: string) => console.info(line);
const run = withoutWaiting('[dictation] the system refused:');

export function wireHelper(surroundings: HelperSurroundings): WiredHelper {
  const { isPackaged } = app;
  const appPath = app.getAppPath();

  if (surroundings.platform === 'win32') {
    const input = inputEntry({ isPackaged, appPath, resourcesPath: process.resourcesPath });
    const dictation = input === undefined ? undefined : windowsDictation(input);
    return {
      ...wireWindowsHelper(surroundings, dictation),
      helperPath: undefined,
      dictationCanRun: dictation !== undefined,
    };
  }

  const helperPath = helperEntry({ isPackaged, appPath, exePath: app.getPath('exe') });
  const dataFolder = isPackaged ? undefined : app.getPath('userData');
  const meetingSpawn =
    helperPath === undefined ? undefined : createHelperLauncher(helperPath, log, dataFolder);
  return {
    meetingSpawn,
    helperPath,
    dictationCanRun: meetingSpawn !== undefined,
    appAudioUnavailable: false,
  };
}

/** Each run of the Windows helper makes its own. */
function windowsDictation(inputPath: string) {
  return (emit: WindowsDictationDeps['emit'], audio: WindowsDictationDeps['audio']) =>
    createWindowsDictation({
      input: createWindowsInput({ spawn: () => launchInput(inputPath, log), log, schedule }),
      audio,
      emit,
      microphone: microphoneAccess,
      openExternal: (url) => run(() => shell.openExternal(url)),
      copy: (text) => run(() => clipboard.writeText(text)),
      now: elapsed,
      schedule,
    });
}

function microphoneAccess(): PermissionState {
  const status = systemPreferences.getMediaAccessStatus('microphone');
  if (status === 'granted') return status;
  return status === 'not-determined' ? 'notDetermined' : 'denied';
}
