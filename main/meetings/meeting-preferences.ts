/** The user's standing choices about meeting notes on this computer. */
import { createRecordFile } from '../base/record-file.ts';
import type { Now, Schedule, Scheduled } from '../base/schedule.ts';
import { numberOf, oneOf } from '../base/values/stored-values.ts';
import { withoutWaiting } from '../base/without-waiting.ts';
import { type DeviceChoice, meetingDevices } from './meeting-devices.ts';
import { MEETING_TRANSCRIBE, type MeetingTranscribe } from './meeting-notes-state.ts';

export const AUTOMATIC_DEVICES: DeviceChoice = { microphone: null, meetingAudio: 'all' };

const HOUR_MS = 3_600_000;
const MORNING_HOUR = 8;

const run = withoutWaiting('[meeting] the end of a pause could not be saved:');

export type PauseLength = 'hour' | 'tomorrow';

export interface MeetingPreferences {
  /** Milliseconds; null while meeting notes aren't paused. */
  pausedUntil: () => number | null;
  pause: (length: PauseLength) => void;
  resume: () => void;
  /** For after a sleep, which timers don't count. */
  refresh: () => void;
  /** Nothing while the user hasn't chosen. */
  transcribe: () => MeetingTranscribe | undefined;
  setTranscribe: (mode: MeetingTranscribe) => void;
  /** The capsule after a meeting was closed, and stays off. */
  endingDismissed: () => boolean;
  setEndingDismissed: () => void;
  /** The question about the microphone before the first meeting was answered. */
  explained: () => boolean;
  setExplained: () => void;
  devices: () => DeviceChoice;
  setDevices: (choice: DeviceChoice) => void;
}

export interface MeetingPreferencesDeps {
  path: string;
  onChange: () => void;
  now: Now;
  schedule: Schedule;
}

type Preference = number | MeetingTranscribe | true | DeviceChoice;

export function createMeetingPreferences({
  path,
  onChange,
  now,
  schedule,
}: MeetingPreferencesDeps): MeetingPreferences {
  const file = createRecordFile(path, isPreference);
  let pauseTimer: Scheduled | undefined;

  const storedPause = () => numberOf(file.get('pausedUntil'));
  const transcribe = () => oneOf(MEETING_TRANSCRIBE, file.get('transcribe'));
  const devices = () => meetingDevices(file.get('devices')) ?? AUTOMATIC_DEVICES;

  function store(key: string, value: Preference): void {
    file.set(key, value);
    onChange();
  }

  function turnOn(key: string): void {
    if (file.get(key) !== true) store(key, true);
  }

  function armPauseTimer(): void {
    const end = storedPause();
    pauseTimer?.cancel();
    pauseTimer = end === undefined ? undefined : schedule(() => run(refresh), Math.max(0, end - now()));
  }

  function resume(): void {
    if (storedPause() === undefined) return;
    try {
      file.delete('pausedUntil');
    } finally {
      // It is over in memory also when the disk is full, and calls must be noticed again.
      armPauseTimer();
      onChange();
    }
  }

  function refresh(): void {
    if ((storedPause() ?? 0) > now()) armPauseTimer();
    else resume();
  }

  return {
    pausedUntil() {
      const end = storedPause();
      if (!pauseTimer) armPauseTimer();
      return end !== undefined && end > now() ? end : null;
    },
    pause(length) {
      file.set('pausedUntil', pauseEnd(length, now()));
      armPauseTimer();
      onChange();
    },
    resume,
    refresh,
    transcribe,
    setTranscribe(mode) {
      if (mode !== transcribe()) store('transcribe', mode);
    },
    endingDismissed: () => file.get('endingDismissed') === true,
    setEndingDismissed: () => turnOn('endingDismissed'),
    explained: () => file.get('explained') === true,
    setExplained: () => turnOn('explained'),
    devices,
    setDevices({ microphone, meetingAudio }) {
      const isSame = microphone === devices().microphone && meetingAudio === devices().meetingAudio;
      if (!isSame) store('devices', { microphone, meetingAudio });
    },
  };
}

/** Tomorrow begins in the morning of the next day of the local calendar. */
export function pauseEnd(length: PauseLength, now: number): number {
  if (length === 'hour') return now + HOUR_MS;
  const today = new Date(now);
  return new Date(today.getFullYear(), today.getMonth(), today.getDate() + 1, MORNING_HOUR).getTime();
}

function isPreference(value: unknown): value is Preference {
  return (
    value === true ||
    (numberOf(value) ?? oneOf(MEETING_TRANSCRIBE, value) ?? meetingDevices(value)) !== undefined
  );
}
