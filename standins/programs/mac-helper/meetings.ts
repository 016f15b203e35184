/** Notices the room's call, offers notes as the settings say, and keeps each meeting until the core is done with it. */
import { randomUUID } from 'node:crypto';
import { basename } from 'node:path';
import type { MeetingAppSetting } from '../../../main/meetings/meeting-app.ts';
import { type Pill, type PillButton, surroundings, write } from '../helper-link.ts';
import { type Call, followCall } from '../room.ts';
import type { Part, Tell } from './part.ts';
import { type Begun, discardSound, keptMeetings, record, remove, reportOf } from './recordings.ts';

/**
 * Follows the room's call, decides by the settings whether to offer notes or start recording, and
 * tells the core and the pill what changed. Commands and pill buttons lead to the same start and
 * press, which keep at most one meeting at a time. Ending a meeting queues a report on it, and its
 * recording stays until the core sends done.
 */
const INPUTS = [
  { uid: 'built-in', name: 'MacBook Microphone', transport: 'builtIn', isDefault: true },
  { uid: 'headset', name: 'Headset', transport: 'bluetooth' },
];

export function createMeetings(tell: Tell): Part {
  const names = new Map([['us.zoom.xos', 'Zoom']]);
  let settings: Readonly<Record<string, MeetingAppSetting>> = {};
  let enabled = false;
  let live = false;
  let call: Call | undefined;
  let meeting: (Begun & { appName: string; paused: boolean }) | undefined;
  let stopRecording = () => {};
  /** The person's leave and the command that follows it come by different ways, in either order. */
  let startsWhenAllowed = false;
  let pill: Pill = { lines: [], notes: '' };
  let reports: Promise<unknown> = Promise.resolve();

  function show(change: Partial<Pill> = {}): void {
    // The meeting is spread in last and comes from the shared variable, so the pill cannot keep
    // showing one that has ended.
    pill = { ...pill, ...change, meeting };
    tell({ type: 'pill', ...pill });
  }

  function tellStatus(): void {
    write({ type: 'status', active: meeting ?? null });
    show();
  }

  function tellApps(): void {
    const apps = [...names].map(([bundleId, name]) => {
      const setting = settings[bundleId] ?? 'ask';
      return { bundleId, name, path: `/Applications/${name}.app`, kind: 'native', group: 'meeting', setting };
    });
    write({ type: 'apps', apps });
  }

  function report(meetingId: string): void {
    // Each report waits for the one before, which keeps them in order and gives shutdown a single
    // promise to wait for.
    reports = reports.then(async () => write({ type: 'meeting', ...(await reportOf(meetingId)) }));
  }

  function offer(): void {
    // "never" also stands for being switched off, having no call or being in a meeting already, so
    // the next line then withdraws an earlier offer. An application without a setting counts as
    // "ask".
    const setting = enabled && call && !meeting ? (settings[call.bundleId] ?? 'ask') : 'never';
    show({ offer: setting === 'ask' ? call?.name : undefined });
    if (setting === 'always') start();
  }

  function start(): void {
    if (!enabled || meeting) return;
    show({ offer: undefined, outcome: undefined, lines: [], notes: '' });
    // With the microphone undecided, no meeting is made yet: the core is told, and a later
    // startHeld can begin it.
    if (surroundings.microphone === 'notDetermined') {
      write({ type: 'permissionNeeded', bundleId: call?.bundleId ?? null });
      return;
    }
    const meetingId = randomUUID();
    const begun = { meetingId, appName: call?.name ?? 'Meeting', startedAt: new Date().toISOString() };
    meeting = { ...begun, paused: false };
    tellStatus();
    stopRecording = record(begun, {
      isPaused: () => meeting?.paused === true,
      // live is looked up for each frame, so the core can switch the sound on or off in the middle
      // of a meeting.
      onFrame: (source, t, frame) =>
        live && write({ type: 'pcm', meetingId, source, t, data: Buffer.from(frame).toString('base64') }),
    });
  }

  function press(button: PillButton): void {
    if (button === 'accept') start();
    else if (button === 'decline') show({ offer: undefined });
    else if (meeting && (button === 'pause' || button === 'resume')) {
      meeting.paused = button === 'pause';
      tellStatus();
    } else if (meeting) {
      const { meetingId } = meeting;
      // Cleared before the status is told, so that it goes out as null; the id was taken out first
      // because the report still needs it.
      meeting = undefined;
      stopRecording();
      if (button === 'discard') discardSound(meetingId);
      tellStatus();
      report(meetingId);
    }
  }

  tellStatus();
  write({ type: 'inputs', inputs: INPUTS });
  keptMeetings().forEach(report);
  followCall((begun) => {
    // The held call's meeting ends before call is replaced; otherwise offer would find a meeting
    // under way and pass over the new call.
    if (call) {
      write({ type: 'heldCallEnded', bundleId: call.bundleId });
      press('end');
    }
    call = begun;
    offer();
  });

  return {
    obey(command) {
      switch (command.type) {
        case 'meetings':
          enabled = command.enabled;
          if (!enabled) press('end');
          return offer();
        case 'appSettings':
          settings = command.apps;
          return tellApps();
        case 'addApp': {
          const name = basename(command.path, '.app');
          // A path of /Applications/Notes.app gives the name "Notes" and the id "app.notes".
          const bundleId = `app.${name.toLowerCase()}`;
          names.set(bundleId, name);
          return write({ type: 'appSetting', bundleId, setting: 'always' });
        }
        case 'live':
          live = command.enabled;
          return;
        case 'startHeld':
          // If the microphone is still undecided, hear starts the meeting once that changes; if
          // the decision came first, it starts here.
          startsWhenAllowed = surroundings.microphone === 'notDetermined';
          return startsWhenAllowed || start();
        case 'startManually':
          return start();
        case 'pause':
        case 'resume':
          return press(command.type);
        case 'endMeeting':
          // A command without an id means the present meeting, and the id of another one ends
          // nothing.
          return (command.meetingId ?? meeting?.meetingId) === meeting?.meetingId && press('end');
        case 'liveLines':
          return show({
            lines: command.lines.map(({ speaker, text }) => (speaker ? `${speaker}: ${text}` : text)),
          });
        case 'notes':
          return show({ notes: command.text });
        case 'notesOutcome':
          return show({ outcome: command.outcome });
        case 'done':
          return remove(command.meetingId);
        case 'shutdown':
          press('end');
          // The press above has queued the last report, so the exit waits for the chain, and then
          // for the empty write's callback, which comes after the output before it.
          return reports.then(() => process.stdout.write('', () => process.exit()));
      }
    },
    hear(message) {
      if (startsWhenAllowed && surroundings.microphone !== 'notDetermined') {
        // Cleared before starting, so that further surroundings do not start another meeting.
        startsWhenAllowed = false;
        start();
      }
      if (message.type === 'pill') press(message.button);
      if (message.type === 'panel') write(message.message);
    },
  };
}
