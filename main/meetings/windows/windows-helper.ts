/**
 * The meeting helper of Windows. On macOS a native program notices calls, records them and draws the pill; here the
 * core does the same work itself and speaks the same protocol, so that the host can't tell the two apart. It also runs
 * while meeting notes are off, since dictation takes its microphone from the same recorder.
 */
import { oneAtATime } from '../../base/one-at-a-time.ts';
import type { Now, Schedule } from '../../base/schedule.ts';
import { messageOf } from '../../base/values/message-of.ts';
import type { WindowsDictation } from '../../dictation/windows/windows-dictation.ts';
import type { MeetingPanel } from '../../live/panel/panel-messages.ts';
import type { HelperMessage, HelperProcess } from '../helper/helper-protocol.ts';
import type { Detection } from './calls/call-watch.ts';
import { panelActions, takeMeetingAction } from './cards/panel-actions.ts';
import { drawPanel } from './cards/panel-state.ts';
import type { remuxOpusWebm } from './folders/remux.ts';
import { takeMeetingCommand } from './helper-commands.ts';
import type { HelperContext } from './helper-context.ts';
import { createHelperParts, type HelperParts } from './helper-parts.ts';
import type { MeetingRecorder } from './recorder/meeting-recorder.ts';
import { followRecorder } from './recordings/follow-recorder.ts';

const PROTOCOL = 3;

/** Answers the function that ends the subscription. */
type Subscribe = (listener: () => void) => () => void;

export interface WindowsHelperDeps {
  /** Holds a folder for each meeting that the host has not taken yet. */
  dataDirectory: string;
  /** Beside that folder, unless it is named here. */
  discardLedger?: string;
  /** Whether meeting notes are on before the host has said so. */
  meetings: boolean;
  /** False while they are paused. */
  canStartMeeting: () => boolean;
  recorder: () => MeetingRecorder;
  panel: () => MeetingPanel;
  /** Absent where the input program is missing. */
  dictation?: (emit: (message: HelperMessage) => void, recorder: MeetingRecorder) => WindowsDictation;
  remux: typeof remuxOpusWebm;
  detection: Detection;
  /** The sound of one application can be captured alone. */
  appAudio: boolean;
  power: { onSuspend: Subscribe; onResume: Subscribe };
  openExternal: (url: string) => void;
  /** A meeting can't be recorded, or not be finished, for want of space: nothing else says so. */
  diskFull: () => void;
  log: (line: string) => void;
  history: (line: string) => unknown;
  newId: () => string;
  now: Now;
  elapsed: Now;
  schedule: Schedule;
}

export type WindowsHelper = Required<HelperProcess>;

/** Each call of the answer is a new run. */
export function createWindowsMeetingHelper(deps: WindowsHelperDeps): () => WindowsHelper {
  return () => startHelper(deps);
}

function startHelper(deps: WindowsHelperDeps): WindowsHelper {
  const { log, now, elapsed, schedule } = deps;
  const messageListeners: ((message: HelperMessage) => void)[] = [];
  const exitListeners: ((code: number) => void)[] = [];
  const backlog: HelperMessage[] = [];
  const inTurn = oneAtATime();
  let stage: 'running' | 'shuttingDown' | 'exited' = 'running';

  const context: HelperContext = {
    emit(message) {
      if (stage === 'exited') return;
      if (messageListeners.length === 0) backlog.push(message);
      for (const listener of messageListeners) shielded(() => listener(message));
    },
    enqueue: (job) =>
      inTurn(async () => void (await job())).catch((failure) => {
        context.complain(failure);
        context.emit({ type: 'error', message: messageOf(failure) });
      }),
    // A panel that was closed would open its window again.
    redraw: () => stage === 'running' && shielded(() => drawPanel(parts)),
    complain: (failure, what) =>
      log(`windows meeting helper: ${what ? `${what}: ` : ''}${messageOf(failure)}`),
    tellIfFull(failure) {
      const isFull = messageOf(failure).includes('ENOSPC');
      if (isFull) deps.diskFull();
      return isFull;
    },
    log,
    now,
    elapsed,
    schedule,
  };
  const { emit, enqueue } = context;

  const parts = createHelperParts(deps, context, () => stage !== 'running');
  const { recorder, panel, folders, calls, devices, reports, recordings } = parts;
  const dictation = deps.dictation?.(emit, recorder);
  const stopFollowingPower = followPower(parts, deps.power);
  const actions = panelActions(parts, deps.openExternal);
  panel.onAction((action) => actions[action]());
  panel.onMeeting((action) => takeMeetingAction(parts, action));
  followRecorder(parts);

  void enqueue(async () => {
    await folders.prepare();
    emit({ type: 'ready', protocol: PROTOCOL });
    recordings.announce();
    calls.apps.announce();
    await devices.announceInputs();
    await reports.recover();
  });

  /** The host and the panel are told halfway through a start or an end, which no failure of theirs may cut short. */
  function shielded(tell: () => void): void {
    try {
      tell();
    } catch (failure) {
      context.complain(failure);
    }
  }

  function finishCapture(): Promise<void> {
    return enqueue(() => {
      recordings.keep();
      return recordings.end('Noriva stopped');
    });
  }

  async function shutDown(): Promise<void> {
    if (stage !== 'running') return;
    stage = 'shuttingDown';
    calls.close();
    dictation?.close();
    stopFollowingPower();
    void finishCapture();
    await enqueue(() => {
      recorder.close();
      panel.close();
      return reports.settled();
    });
    stage = 'exited';
    for (const listener of exitListeners) listener(0);
  }

  return {
    send(command) {
      if (stage === 'exited') return;
      if (command.type === 'shutdown') void shutDown();
      else if (!dictation?.handle(command)) takeMeetingCommand(parts, command);
    },
    onMessage(listener) {
      messageListeners.push(listener);
      for (const message of backlog.splice(0)) listener(message);
    },
    onExit: (listener) => void exitListeners.push(listener),
    finishCapture,
    cancelFinalization: reports.cancel,
    kill() {
      reports.cancel();
      void shutDown();
    },
  };
}

/** Sleep ends a meeting. Calls are looked for again only once that end is through, whenever the computer got to it. */
function followPower(
  { context, conditions, calls, recordings }: HelperParts,
  power: WindowsHelperDeps['power'],
) {
  let suspendEnded: Promise<void> | undefined;
  const subscriptions = [
    power.onSuspend(() => {
      conditions.sleep();
      calls.detector.slept();
      recordings.suspend();
      context.log('pc suspending: ending the meeting');
      suspendEnded = context.enqueue(() => recordings.end('the PC went to sleep'));
    }),
    power.onResume(async () => {
      conditions.wake();
      const { stayedAwake } = conditions.ticket();
      await suspendEnded;
      if (stayedAwake()) calls.detector.woke(context.elapsed());
    }),
  ];
  return () => {
    for (const unsubscribe of subscriptions) unsubscribe();
  };
}
