/** The run that holds this computer: the core on one side, the back end on the other, the turns between them. */
import { randomUUID } from 'node:crypto';
import { watch } from 'node:fs';
import type { CoreAnswer, DaemonCommand, DaemonThread } from '../../../main/agents/daemon/daemon-protocol.ts';
import { recordOf } from '../../../main/base/values/stored-values.ts';
import type { LocalTurn } from '../../../main/conversation/events/local-turns.ts';
import type { ToDaemon } from '../../services/daemons/daemon-wire.ts';
import { linkToComputer } from '../computer-link.ts';
import { type Credentials, linkToBackEnd } from './back-end-link.ts';
import { DAEMON_LINK, type DaemonAtWork, type DaemonOrder } from './card-messages.ts';
import { makeProject, PROJECT, shareProject, takeBack, withLine } from './example-project.ts';
import { providerRecords } from './providers.ts';
import { isHeld, read, remove, STATE, workspaces, write } from './state.ts';
import { answerCore, changesOf, keepTurn, latestThread, makeChange } from './threads.ts';
import { createTurns } from './turns.ts';

const OWN_APP_TURN_MS = 3_000;
const MEETING_LINES = 50;

export function run(): void {
  const credentials = read<Credentials>('credentials.json');
  if (!credentials) process.exit(1);
  if (isHeld()) process.exit(75);
  write('holder.json', process.pid);
  // This is registered only after the check for another holder, so a run that is turned away
  // doesn't remove the holder's file.
  process.on('exit', () => remove('holder.json'));
  makeProject();
  serve(credentials);
}

function serve(credentials: Credentials): void {
  const { deviceId, deviceName: name } = credentials;
  const tellCore = (message: object) => process.parentPort.postMessage(message);
  const asks = new Map<string, (answer: CoreAnswer) => void>();
  let lastOrder: DaemonOrder | undefined;
  let asleep = false;
  let ring = { enabled: false, epoch: 0 };
  // The facts last reported, as JSON; undefined makes the next announcement send them whatever
  // they are.
  let factsTold: string | undefined;
  /** What came while it hung. */
  const unheard: (() => void)[] = [];

  const card = linkToComputer<DaemonOrder, DaemonAtWork>(DAEMON_LINK, obey);
  const backEnd = linkToBackEnd(credentials, {
    // Only messages wait while it hangs. A changed connection or a revoked pairing is dealt with
    // at once.
    hear: (message) => whenAwake(() => hearBackEnd(message)),
    onChange() {
      // Each new connection is told the facts afresh, even if they haven't changed.
      factsTold = undefined;
      announce();
    },
    onRevoked() {
      // Without the credentials the next run ends at its first check.
      remove('credentials.json');
      process.exit(1);
    },
  });
  const turns = createTurns({
    report: backEnd.report,
    onChange: announce,
    onTurnEnd: addTurn,
    readMeeting: (sessionId) =>
      new Promise((resolve) => {
        const id = randomUUID();
        // The promise stays open until hearCore gets a reply with this id.
        asks.set(id, resolve);
        tellCore({ type: 'ask', id, request: { op: 'meeting.read', sessionId, maxLines: MEETING_LINES } });
      }),
  });

  function announce(): void {
    card.tell({ pid: process.pid, project: PROJECT, turns: turns.count(), lastOrder });
    // The card is still told while it hangs, but the core and the back end hear nothing from here.
    if (lastOrder === 'Hang') return;
    const folders = workspaces();
    const providers = providerRecords();
    const signingOut = recordOf(read('draining.json')).deviceId === deviceId;
    const status = {
      connected: backEnd.isOpen(),
      running: turns.count(),
      unsent: backEnd.unsent(),
      providers,
      workspaces: folders,
      requests: turns.requests(),
      grants: turns.grants(),
      ring: { holder: ring.enabled ? { deviceId, name } : null, you: ring.enabled, epoch: ring.epoch },
    };
    tellCore({ type: 'status', status });
    // Reporting now would queue a set of facts for every change during an outage. The opening of
    // the connection calls this again and sends the latest.
    if (!backEnd.isOpen()) return;

    // The back end learns a folder's name, never its path.
    const named = folders.map(({ path: _, ...folder }) => folder);
    // The variable wins; otherwise every system but Windows counts as darwin.
    const platform = process.env.NORIVA_PLAYS ?? (process.platform === 'win32' ? 'win32' : 'darwin');
    const facts = {
      platform,
      asleep,
      signingOut,
      providers,
      undoAgents: Object.keys(providers),
      workspaces: named,
    };
    // Announcements are frequent, as any change in the state folder causes one, so only facts that
    // differ are sent.
    if (JSON.stringify(facts) !== factsTold) backEnd.report({ type: 'computer', facts });
    factsTold = JSON.stringify(facts);
    // Signing out waits for the running turns: the announcement that finds none left sends this.
    if (signingOut && turns.count() === 0) backEnd.report({ type: 'leave' });
  }

  function whenAwake(hear: () => void): void {
    if (lastOrder === 'Hang') unheard.push(hear);
    else hear();
  }

  function hearCore(command: DaemonCommand): void {
    if (command.type === 'stop') stop(command);
    else if (command.type === 'request')
      tellCore({ type: 'response', id: command.id, answer: answerCore(command.request) });
    else if (command.type === 'reply') asks.get(command.id)?.(command.answer);
    else if (command.type === 'answer') turns.answer(command.requestId, command.answer);
    else if (command.type === 'revoke-grant') turns.revoke(command.id);
    else if (command.type === 'sleep') asleep = command.asleep;
    else if (command.type === 'ring')
      ring = { enabled: command.enabled, epoch: ring.epoch + (command.claim ? 1 : 0) };
    announce();
  }

  function stop({ ifIdle }: { ifIdle?: true }): void {
    const refuses = lastOrder === 'Refuse to stop';
    // A stop that is only meant for an idle daemon is refused aloud while turns run. Any other
    // ends it even in the middle of a turn, unless it was ordered to refuse; then it gives no
    // answer at all.
    if (ifIdle && (refuses || turns.count() > 0)) tellCore({ type: 'stop.refused' });
    else if (!refuses) process.exit(0);
  }

  function hearBackEnd(message: ToDaemon): void {
    if (message.type === 'work') turns.take(message.tasks);
    else if (message.type === 'answer') turns.answer(message.requestId, message.answer);
    else if (message.type === 'stop-background') turns.stopBackground(message.taskIds);
    else if (message.type === 'add-line')
      makeChange(message.checkpointId, withLine(message.path, message.line));
    else backEnd.report({ type: 'undone', id: message.id, ...takeBack(changesOf(message.taskId), message) });
  }

  function obey(order: DaemonOrder): void {
    // This signal can't be caught, so the exit handler doesn't run and holder.json stays behind.
    if (order === 'Crash') process.kill(process.pid, 'SIGKILL');
    else if (order === 'Share its project') shareProject();
    else if (order === 'Work in the agent’s own app') workInOwnApp();
    // This must be set before the replay, because whenAwake looks at it. After any order but Hang
    // the waiting messages are heard in the order they came; after a second Hang they go back to
    // waiting.
    lastOrder = order;
    for (const hear of unheard.splice(0)) whenAwake(hear);
    announce();
  }

  function workInOwnApp(): void {
    const thread = latestThread();
    if (!thread) return;
    const open = { user: 'When is high water in Almvik?', at: new Date().toISOString() };
    tellCore({ type: 'thread.running', thread, open });
    setTimeout(() => {
      addTurn(thread, { ...open, id: randomUUID(), reply: 'At 05:12.' });
      // The same message without open says that the thread is no longer running. It follows the
      // finished turn, so the core has the reply by then.
      tellCore({ type: 'thread.running', thread });
    }, OWN_APP_TURN_MS);
  }

  function addTurn(thread: DaemonThread, turn: LocalTurn): void {
    keepTurn(thread, turn);
    tellCore({ type: 'thread.changed', thread, turns: [turn] });
  }

  process.parentPort.on('message', ({ data }) => whenAwake(() => hearCore(data)));
  // Files that others write here, such as paused.json, take effect through this. Announcing must
  // not write into the folder itself, or it would set itself off again without end.
  watch(STATE, announce);
}
