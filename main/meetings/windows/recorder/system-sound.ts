/**
 * Keeps the computer's sound coming to the capture page for the length of a recording. It has two ways: runs of the
 * system-audio program, and, where that is missing, the loopback audio that the page captures itself.
 */
import type { Schedule } from '../../../base/schedule.ts';
import { messageOf } from '../../../base/values/message-of.ts';
import type { CapturePage } from './capture-page.ts';
import { CaptureStartError } from './capture-start-error.ts';
import { createRecovery } from './recovery.ts';
import {
  type SystemAudioEvent,
  type SystemAudioMode,
  type SystemAudioProcess,
  type SystemAudioRun,
  startSystemAudio,
} from './system-audio.ts';

/**
 * Turns the program's own reason for a rebuild into the detail that `rebuilt` is given.
 */
const REBUILT_DETAIL = { device_changed: 'outputDeviceChanged', device_lost: 'deviceLost' } as const;

export interface SystemSound {
  /** How the page is told to take it. */
  system?: 'helper';
  /** Before the page starts: for one application by its path, or for all sound. */
  begin: (onlyApp: string | undefined) => Promise<void>;
  /** After the page has started: fails when the sound was lost in between. */
  confirm: () => void;
  /** Answers what is heard from now on. */
  choose: (onlyApp: string | undefined) => Promise<string | undefined>;
  devicesChanged: () => void;
  loopbackEnded: (detail: string) => void;
  stop: () => void;
}

interface SoundDeps {
  page: CapturePage;
  isRecording: () => boolean;
  log: (line: string) => void;
}

interface HelperSoundDeps extends SoundDeps {
  spawn: () => SystemAudioProcess;
  modeFor: (onlyApp: string | undefined) => SystemAudioMode;
  rebuilt: (detail: string) => void;
  schedule: Schedule;
  startTimeoutMs: number;
}

/**
 * At most one run is current, and `generation` is its number. Starting, stopping, switching and
 * recovering all go through `startRun` and `stop`, which raise that number, so whatever an
 * overtaken run still reports is dropped.
 */
export function createHelperSound(deps: HelperSoundDeps): SystemSound {
  const { page, isRecording, log, spawn, modeFor, rebuilt, schedule, startTimeoutMs } = deps;
  // Set as soon as a run is launched, before it has said "started". While it is set, a recovery
  // finds nothing to do.
  let run: SystemAudioRun | undefined;
  /** Raised at every start and stop: an older run is never heard from again. */
  let generation = 0;
  // The application of the last run that did start, which a recovery asks for again; undefined
  // stands for all sound.
  let systemMode: string | undefined;
  // After one recovery attempt, a further loss starts no other by itself, so a program that keeps
  // failing isn't relaunched in a loop. A change of devices may still earn one, and `begin` and
  // `choose` clear this.
  let systemRestarted = false;
  // A loss that came while `isRecording` still said no. It is kept for `confirm`, which fails with
  // it.
  let systemAudioLost: string | undefined;

  const recovery = createRecovery(() => {
    if (!isRecording() || run) return undefined;
    systemRestarted = true;
    return startRun(systemMode).catch((failure) =>
      log(`system audio could not recover: ${messageOf(failure)}`),
    );
  });

  function startRun(onlyApp: string | undefined): Promise<void> {
    // With a start numbered 5, a later `stop` makes the number 6, and the events of run 5 no
    // longer match. An overtaken start that was still waiting is then settled by its timeout.
    const own = ++generation;
    return new Promise((resolve, reject) => {
      let hasStarted = false;
      const timeout = schedule(
        () => refuse(new CaptureStartError('systemAudio', 'the system audio helper did not start')),
        startTimeoutMs,
      );

      function refuse(failure: unknown): void {
        timeout.cancel();
        // A late timeout of an overtaken start must not stop the run that has taken its place.
        if (generation === own) stop();
        reject(failure);
      }

      function onEvent(event: SystemAudioEvent): void {
        if (generation !== own) return;
        if (event.type === 'pcm') page.sendSystemAudio(event.data);
        else if (event.type === 'started') {
          hasStarted = true;
          timeout.cancel();
          // Only a mode that really started is remembered, so a failed switch leaves nothing wrong
          // for a recovery to repeat.
          systemMode = onlyApp;
          log(`system audio from ${event.api} loopback`);
          resolve();
        } else if (event.type === 'rebuilt') {
          log(`system audio rebuilt: ${event.why}`);
          rebuilt(REBUILT_DETAIL[event.why]);
        } else if (event.state !== 'ok') {
          // The same bad news means two things: before "started" it fails the start, afterwards it
          // is a loss that may be recovered from.
          if (hasStarted) lost(event.state);
          else refuse(notCaptured(event.state));
        }
      }

      try {
        const started = startSystemAudio({ spawn, log, onEvent, ...modeFor(onlyApp) });
        // If the start was refused before `startSystemAudio` returned, `stop` had no run to end
        // yet. The number has moved on by then, so the new run is stopped here instead of kept.
        if (generation === own) run = started;
        else started.stop();
      } catch (failure) {
        refuse(failure);
      }
    });
  }

  function lost(state: string): void {
    log(`system audio stopped: ${state}`);
    // Before the recovery, which does nothing as long as `run` is set.
    stop();
    if (!isRecording()) systemAudioLost = state;
    else if (!systemRestarted && state !== 'permission_denied') recovery.run();
  }

  function stop(): void {
    // Raised even when there is no run, since a start may be under way that has to be overtaken.
    generation += 1;
    run?.stop();
    run = undefined;
  }

  // Ends the old run before the new one starts. If one application can't be captured during a
  // recording, it tries once more with all sound; if that fails as well, the failure goes to the
  // caller, so it calls itself at most once.
  async function switchTo(onlyApp: string | undefined): Promise<string | undefined> {
    stop();
    try {
      await startRun(onlyApp);
      return onlyApp;
    } catch (failure) {
      log(`meeting audio could not switch: ${messageOf(failure)}`);
      if (onlyApp === undefined || !isRecording()) throw failure;
      return switchTo(undefined);
    }
  }

  return {
    system: 'helper',
    begin(onlyApp) {
      systemAudioLost = undefined;
      systemRestarted = false;
      systemMode = undefined;
      recovery.reset();
      return startRun(onlyApp);
    },
    confirm() {
      if (systemAudioLost) throw notCaptured(systemAudioLost);
    },
    choose(onlyApp) {
      // A choice by hand gives the new run its own automatic recovery.
      systemRestarted = false;
      return switchTo(onlyApp);
    },
    devicesChanged: recovery.runForDeviceChange,
    loopbackEnded() {},
    stop,
  };
}

function notCaptured(state: string): CaptureStartError {
  return new CaptureStartError('systemAudio', `the PC's sound could not be captured: ${state}`);
}

/**
 * Here the page captures the sound itself, so nothing is launched or stopped. Every way to get it
 * back is the page's `restartLoopback` command, sent through the recovery.
 */
export function createLoopbackSound({ page, isRecording, log }: SoundDeps): SystemSound {
  let recordings = 0;

  const recovery = createRecovery(() => {
    if (!isRecording() || !page.exists()) return undefined;
    return restart(recordings).catch((failure) => log(`loopback could not recover: ${messageOf(failure)}`));
  });

  async function restart(recording: number): Promise<void> {
    await page.activate();
    // Activating the page takes time, in which the recording may have ended or another begun. The
    // number it was started with tells them apart.
    if (isRecording() && recording === recordings) await page.command({ type: 'restartLoopback' });
  }

  return {
    begin() {
      recordings += 1;
      recovery.reset();
      return page.activate();
    },
    confirm() {},
    async choose(onlyApp) {
      // Nobody waits for the restart: the answer comes at once, and a failure is only logged.
      recovery.run();
      return onlyApp;
    },
    devicesChanged() {},
    // A changed device during an attempt earns a second one; any other end is covered by the
    // attempt under way.
    loopbackEnded: (detail) => (detail === 'deviceChanged' ? recovery.runForDeviceChange() : recovery.run()),
    stop() {},
  };
}
