/**
 * The core's one party to the meeting helper: it keeps the helper running while it is wanted, takes every command
 * for it, hands on what it says, and holds each finished meeting until the back end has it.
 */
import { createListeners } from '../../base/listeners.ts';
import type { RecordFile } from '../../base/record-file.ts';
import type { Schedule } from '../../base/schedule.ts';
import { within } from '../../base/values/within.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';
import {
  type DictationCommand,
  type DictationEvent,
  parseDictationEvent,
} from '../../dictation/helper-events.ts';
import type { LiveAskAnswer } from '../../live/ask/ask-answer.ts';
import type { LivePanelUpdate } from '../../live/live-meeting.ts';
import type { ActiveMeeting } from '../active-meeting.ts';
import { parseHelperMessage } from '../helper/helper-messages.ts';
import type {
  DisplayBounds,
  HelperCommand,
  MeetingMessage,
  NotesOutcome,
  PillEdge,
  SpawnHelper,
} from '../helper/helper-protocol.ts';
import type { MeetingAppRow, MeetingAppSetting } from '../meeting-app.ts';
import type { DeviceChoice, MeetingInput } from '../meeting-devices.ts';
import { createHandover, type HandoverDeps } from './handover.ts';
import { type HelperRequests, type LiveRequests, passOn } from './helper-requests.ts';
import { createHelperRuns, type HelperRun } from './helper-runs.ts';

export interface MeetingHostStatus {
  /** The helper is ready, and isn't being stopped. */
  enabled: boolean;
  active: ActiveMeeting | null;
  /** A meeting is over and not yet with the back end, nor put aside. */
  finishing: boolean;
  /** The recordings that are going up, or wait for their next try. */
  unsentAudio: number;
  apps: MeetingAppRow[];
  inputs: MeetingInput[];
}

/** Commands are dropped while no helper runs; what is a setting reaches the next one at its start. */
export interface MeetingHost {
  status: () => MeetingHostStatus;
  onChange: (listener: () => void) => () => void;
  /** Whether the helper is to run at all. */
  setEnabled: (enabled: boolean) => void;
  /** For when meeting work may have been allowed or forbidden. */
  syncMeetings: () => void;
  start: () => void;
  startHeld: (bundleId: string) => void;
  /** With an id, only that meeting. */
  end: (meetingId?: string) => void;
  accountChanged: () => void;
  networkRecovered: () => void;
  setApp: (bundleId: string, setting: MeetingAppSetting) => void;
  addApp: (path: string) => void;
  setLive: (enabled: boolean) => void;
  setLiveText: (update: LivePanelUpdate) => void;
  setPaused: (paused: boolean) => void;
  setPageInFront: (front: boolean) => void;
  placePill: (edge: PillEdge, along: number, display?: DisplayBounds) => void;
  setNotes: (meetingId: string, rev: number, text: string) => void;
  notesOutcome: (meetingId: string, outcome: NotesOutcome) => void;
  askAnswer: (answer: LiveAskAnswer) => void;
  askAdded: (meetingId: string, requestId: string, ok: boolean) => void;
  setDevices: (choice: DeviceChoice) => void;
  languageChanged: () => void;
  appearanceChanged: () => void;
  /** Whether a helper runs to take it. */
  sendDictation: (command: DictationCommand) => boolean;
  /** "prepare-update" only saves the recording under way; "exit", the default, waits for nothing that can be done later. */
  stop: (intent?: string) => Promise<void>;
}

export interface MeetingHostDeps
  extends Pick<HandoverDeps, 'account' | 'owners' | 'upload' | 'endWithoutAudio' | 'reportTrouble' | 'now'>,
    HelperRequests {
  spawn: SpawnHelper;
  meetingsAllowed: () => boolean;
  apps: RecordFile<MeetingAppSetting>;
  devices: { get: () => DeviceChoice; set: (choice: DeviceChoice) => void };
  ending: HelperRequests['ending'] & { dismissed: () => boolean };
  /** The helper's texts in the language of the interface. */
  copy: () => Readonly<Record<string, string>>;
  dark: () => boolean;
  live: () => LiveRequests & Pick<HandoverDeps, 'discarded'>;
  dictation: { emit: (event: DictationEvent) => void };
  log: (line: string) => void;
  schedule: Schedule;
}

/** Others are told halfway through a restart or an upload, which no failure of theirs may cut short. */
const shielded = withoutWaiting('[meeting] a service could not follow the helper:');

export function createMeetingHost(deps: MeetingHostDeps): MeetingHost {
  const { apps, devices, log } = deps;
  const listeners = createListeners<[]>();
  const changed = listeners.tell;
  const publish = (event: DictationEvent) => shielded(() => deps.dictation.emit(event));
  const told = { meetings: false, live: false, pageInFront: false };
  let heldPill: HelperCommand | undefined;
  let active: ActiveMeeting | null = null;
  let appRows: MeetingAppRow[] = [];
  let inputs: MeetingInput[] = [];

  const runs = createHelperRuns({ ...deps, started, heard, exited, changed });
  const { send } = runs;
  const handover = createHandover({
    ...deps,
    discarded: (meetingId) => deps.live().discarded(meetingId),
    notesOutcome,
    changed,
  });

  function notesOutcome(meetingId: string, outcome: NotesOutcome): void {
    send({ type: 'notesOutcome', meetingId, outcome });
  }

  const sendAppSettings = () => send({ type: 'appSettings', apps: apps.all() });
  const sendDevices = () => send({ type: 'devices', ...devices.get() });
  const sendWords = () => send({ type: 'words', strings: deps.copy() });
  const sendAppearance = () => send({ type: 'appearance', dark: deps.dark() });

  /** A helper knows nothing when it starts, and takes commands before it says that it is ready. */
  function started(): void {
    handover.helperStarted();
    told.meetings = deps.meetingsAllowed();
    send({ type: 'meetings', enabled: told.meetings });
    send({ type: 'endingNotice', enabled: !deps.ending.dismissed() });
    sendAppSettings();
    sendDevices();
    sendWords();
    sendAppearance();
    if (told.live) send({ type: 'live', enabled: true });
    if (told.pageInFront) send({ type: 'pageInFront', front: true });
    if (heldPill) send(heldPill);
    heldPill = undefined;
  }

  function exited(): void {
    active = null;
    handover.helperExited();
    publish({ type: 'helper', state: 'exited' });
  }

  function heard(written: unknown, run: HelperRun): void {
    const message = parseHelperMessage(written);
    if (!message) {
      const event = parseDictationEvent(written);
      if (event) publish(event);
    } else if (isForHost(message)) take(message, run);
    else passOn(message, deps);
  }

  function take(message: HostMessage, run: HelperRun): void {
    switch (message.type) {
      case 'ready':
        runs.becameReady();
        publish({
          type: 'helper',
          state: 'ready',
          ...(message.capabilities && { capabilities: message.capabilities }),
        });
        break;
      case 'status':
        handover.meetingChanged(active, message.active, run);
        active = message.active;
        break;
      case 'meeting':
        handover.reported(message, run);
        break;
      case 'meetingDeferred':
        handover.deferred(message);
        break;
      case 'devices':
        setDevices(message);
        return;
      case 'inputs':
        inputs = message.inputs;
        break;
      case 'apps':
        appRows = message.apps;
        break;
      case 'appSetting':
        setApp(message.bundleId, message.setting);
        return;
      case 'error':
        log(`[meeting] helper: ${message.message}`);
        return;
    }
    changed();
  }

  function setApp(bundleId: string, setting: MeetingAppSetting): void {
    apps.set(bundleId, setting);
    sendAppSettings();
  }

  function setDevices({ microphone, meetingAudio }: DeviceChoice): void {
    devices.set({ microphone, meetingAudio });
    sendDevices();
    changed();
  }

  /** A helper that is on its way out begins nothing new. */
  function setSwitch(type: 'meetings' | 'live', enabled: boolean): void {
    if (told[type] === enabled || (enabled && runs.isStopping())) return;
    told[type] = enabled;
    send({ type, enabled });
  }

  function sendUnlessStopping(command: HelperCommand): void {
    if (!runs.isStopping()) send(command);
  }

  return {
    status: () => ({
      enabled: runs.isReady() && !runs.isStopping(),
      active: runs.isStopping() ? null : active,
      finishing: handover.isFinishing(),
      unsentAudio: handover.unsentAudio(),
      apps: appRows,
      inputs,
    }),
    onChange: (listener) => listeners.add(() => shielded(listener)),
    setEnabled: runs.setWanted,
    syncMeetings: () => setSwitch('meetings', deps.meetingsAllowed()),
    start: () => sendUnlessStopping({ type: 'startManually' }),
    startHeld: (bundleId) => sendUnlessStopping({ type: 'startHeld', bundleId }),
    end: (meetingId) => void send({ type: 'endMeeting', ...(meetingId !== undefined && { meetingId }) }),
    accountChanged: handover.accountChanged,
    networkRecovered: handover.networkRecovered,
    setApp,
    addApp: (path) => void send({ type: 'addApp', path }),
    setLive: (enabled) => setSwitch('live', enabled),
    setLiveText: (update) => void send({ type: 'liveLines', ...update }),
    setPaused: (paused) => sendUnlessStopping({ type: paused ? 'pause' : 'resume' }),
    setPageInFront(front) {
      told.pageInFront = front;
      send({ type: 'pageInFront', front });
    },
    placePill(edge, along, display) {
      const command = pillPlace(edge, along, display);
      if (!send(command)) heldPill = command;
    },
    setNotes: (meetingId, rev, text) => void send({ type: 'notes', meetingId, rev, text }),
    notesOutcome,
    askAnswer: (answer) => void send({ type: 'askAnswer', ...answer }),
    askAdded: (meetingId, requestId, ok) => void send({ type: 'askAdded', meetingId, requestId, ok }),
    setDevices,
    languageChanged: () => void sendWords(),
    appearanceChanged: () => void sendAppearance(),
    sendDictation: send,
    stop: (intent = 'exit') => runs.stop(intent),
  };
}

const FOR_HOST = [
  'ready',
  'status',
  'meeting',
  'meetingDeferred',
  'devices',
  'inputs',
  'apps',
  'appSetting',
  'error',
] as const;
type HostMessage = Extract<MeetingMessage, { type: (typeof FOR_HOST)[number] }>;

function isForHost(message: { type: string }): message is HostMessage {
  return FOR_HOST.some((type) => type === message.type);
}

function pillPlace(edge: PillEdge, along: number, bounds?: DisplayBounds): HelperCommand {
  const display = bounds && { x: bounds.x, y: bounds.y, width: bounds.width, height: bounds.height };
  return { type: 'pillPlace', edge, along: within(0, along, 1), ...(display && { display }) };
}
