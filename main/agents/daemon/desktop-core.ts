/**
 * The supervisor of the agent daemon, the program that runs agent turns on this computer. It alone owns the daemon's
 * processes, carries requests both ways, and tells everybody else what runs here, meetings included, as one status.
 */
import { t } from '../../../catalogs/app-language.ts';
import type { DeviceWording } from '../../../catalogs/device-wording.ts';
import { createListeners } from '../../base/listeners.ts';
import type { Schedule } from '../../base/schedule.ts';
import { type AgentAnswer, answerFits } from '../../conversation/events/agent-request.ts';
import type { ConversationAgent } from '../../conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../conversation/threads/conversation-row.ts';
import type { MeetingAppSetting } from '../../meetings/meeting-app.ts';
import type { StopIntent } from '../../shell/life/quit-guard.ts';
import { AgentsError } from '../agents-error.ts';
import { assembleStatus, type ExternalState, type MeetingsAtWork } from './assemble-status.ts';
import { CoreError, CoreUnavailableError } from './core-errors.ts';
import type { CoreStatus } from './core-status.ts';
import type {
  CoreAnswer,
  CoreRequest,
  DaemonCommand,
  DaemonRingState,
  DaemonThread,
  HostAsk,
  HostRequest,
  OpenThreadTurn,
} from './daemon-protocol.ts';
import { createDaemonRequests } from './daemon-requests.ts';
import { createLongRun, type LongRunDeps, type Run } from './long-run.ts';
import { createOneShots, ONE_SHOT_TIMEOUT_MS } from './one-shot.ts';
import { createProviderSignIn, type ProviderSignInDeps } from './provider-sign-in.ts';

type Subscribe<Told extends unknown[]> = (listener: (...told: Told) => void) => () => void;

export interface DesktopCore {
  /** Starts the long run if it may. Calls at the same time share one start. */
  start: () => Promise<void>;
  pair: (code: string, apiUrl: string) => Promise<void>;
  /** False when the daemon is busy, or is being replaced already. */
  restartIfIdle: () => Promise<boolean>;
  unpair: () => Promise<void>;
  /** False when it was cancelled. */
  signIn: (provider: ConversationAgent) => Promise<boolean>;
  lookAgain: (provider: ConversationAgent) => Promise<void>;
  cancelSignIn: () => void;
  getStatus: () => CoreStatus;
  sharedFolderId: (path: string) => string | undefined;
  /** Another copy of the daemon holds this computer. */
  heldElsewhere: () => boolean;
  /** A daemon runs that can ask the core about a meeting. */
  answersHost: () => boolean;
  /** False when the daemon can't take the answer here: it then goes by way of the back end. */
  answerRequest: (requestId: string, answer: AgentAnswer) => boolean;
  revokeGrant: (id: string) => boolean;
  setAsleep: (asleep: boolean) => void;
  setRingState: (state: DaemonRingState & { claim?: boolean }) => void;
  refreshUsage: () => void;
  /** Fails with `CoreUnavailableError` without a daemon. One that is too slow gives the answer "timeout". */
  ask: (request: CoreRequest) => Promise<CoreAnswer>;
  onStatusChange: Subscribe<[status: CoreStatus]>;
  onThreadChanged: Subscribe<[thread: DaemonThread, turns: readonly unknown[]]>;
  onThreadRunning: Subscribe<[thread: DaemonThread, open: OpenThreadTurn | undefined]>;
  setMeetingCapture: (enabled: boolean) => void;
  startMeetingNotes: () => void;
  setMeetingApp: (bundleId: string, setting: MeetingAppSetting) => void;
  addMeetingApp: (path: string) => void;
  setConversations: (rows: readonly AgentConversationRow[]) => void;
  /** Starts a daemon that isn't running, where that may help. */
  refresh: () => void;
  stopAll: (intent: StopIntent) => Promise<void>;
  dispose: () => Promise<void>;
}

export interface SupervisedMeetings {
  status: () => MeetingsAtWork;
  onChange: (listener: () => void) => unknown;
  setEnabled: (enabled: boolean) => unknown;
  start: () => unknown;
  setApp: (bundleId: string, setting: MeetingAppSetting) => unknown;
  addApp: (path: string) => unknown;
  stop: (intent?: StopIntent) => unknown;
}

export interface DesktopCoreDeps
  extends Pick<LongRunDeps, 'launch' | 'paired' | 'prepare' | 'isQuitting' | 'log'> {
  answer?: (request: HostRequest) => Promise<CoreAnswer>;
  onSeen: ProviderSignInDeps['onSeen'];
  external: () => ExternalState;
  /** None where no meeting helper can run. */
  meeting: SupervisedMeetings | undefined;
  wording: Pick<DeviceWording, 'onThis'>;
  schedule: Schedule;
}

export function createDesktopCore(deps: DesktopCoreDeps): DesktopCore {
  const { launch, answer, onSeen, external, meeting, schedule } = deps;
  const { onThis } = deps.wording;
  const statusChanged = createListeners<[CoreStatus]>();
  const threadChanged = createListeners<[DaemonThread, readonly unknown[]]>();
  const threadRunning = createListeners<[DaemonThread, OpenThreadTurn | undefined]>();
  let ringState: DaemonRingState | undefined;
  let conversations: AgentConversationRow[] = [];
  let conversationsText = '[]';
  let delivered: { text: string; conversations: AgentConversationRow[] } | undefined;
  let isEmitting = false;

  const requests = createDaemonRequests(schedule);
  const oneShots = createOneShots(launch, schedule);
  const providers = createProviderSignIn({
    command: oneShots.command,
    onSeen,
    known: (provider) => JSON.stringify(external().providers?.[provider]),
    onChange: emit,
    onThis,
  });
  const longRun = createLongRun({
    ...deps,
    onChange: emit,
    onFirstStatus(run) {
      if (ringState) run.child.postMessage({ type: 'ring', ...ringState });
      void run.exited.then(() => requests.abandon(run));
    },
    onMessage(message, run) {
      if (message.type === 'response') requests.answered(message.id, message.answer);
      else if (message.type === 'ask') void reply(message, run);
      else if (message.type === 'thread.changed') threadChanged.tell(message.thread, message.turns);
      else threadRunning.tell(message.thread, message.open);
    },
  });
  meeting?.onChange(emit);

  function getStatus(): CoreStatus {
    const phase = longRun.phase();
    return assembleStatus({
      phase,
      daemon: longRun.status(),
      external: phase === 'attached' ? external() : undefined,
      meetings: meeting?.status(),
      signingIn: providers.signingIn(),
      conversations,
    });
  }

  /**
   * A listener may change the status. Were that told at once, the listeners after it would hear the older status
   * last, and keep it: so it is told when all have had their turn.
   */
  function emit(): void {
    if (isEmitting) return;
    isEmitting = true;
    try {
      for (let status = takeNews(); status; status = takeNews()) statusChanged.tell(status);
    } finally {
      isEmitting = false;
    }
  }

  /** The conversations may be thousands: they are compared when they are set, and not again at every message. */
  function takeNews(): CoreStatus | undefined {
    const status = getStatus();
    const text = JSON.stringify({ ...status, conversations: undefined });
    if (text === delivered?.text && conversations === delivered.conversations) return undefined;
    delivered = { text, conversations };
    return status;
  }

  function send(command: DaemonCommand): boolean {
    const run = longRun.running();
    run?.child.postMessage(command);
    return run !== undefined;
  }

  async function reply({ id, request }: HostAsk, run: Run): Promise<void> {
    const refusal = (code: string) => ({ ok: false, code }) as const;
    const given = answer
      ? await answer(request).catch(() => refusal('meeting_unavailable'))
      : refusal('failed');
    if (longRun.isCurrent(run)) run.child.postMessage({ type: 'reply', id, answer: given });
  }

  /** Pairs the daemon, or takes its pairing away. Where that fails, it goes on with the one that it had. */
  async function changePairing(args: string[], fallback: string): Promise<void> {
    const { code, reason } = await longRun.whileStopped(
      () => oneShots.command(args, ONE_SHOT_TIMEOUT_MS).result,
    );
    if (code === 0) return;
    longRun.startUnwatched();
    const refusal = reason?.includes('already running') ? t('errors.daemon-elsewhere') : reason;
    throw new CoreError(onThis(refusal ?? fallback));
  }

  return {
    start: longRun.start,
    async pair(code, apiUrl) {
      await changePairing(['pair', code, '--api', apiUrl], t('errors.connect-failed'));
      await longRun.start();
    },
    restartIfIdle: longRun.restartIfIdle,
    async unpair() {
      await changePairing(['unpair'], t('errors.remove-this-failed'));
      longRun.unpaired();
    },
    signIn: providers.signIn,
    lookAgain: providers.lookAgain,
    cancelSignIn: providers.cancelSignIn,

    getStatus,
    sharedFolderId: (path) => longRun.status()?.workspaces.find((folder) => folder.path === path)?.id,
    heldElsewhere: () => longRun.phase() === 'attached',
    answersHost: () => longRun.running() !== undefined && answer !== undefined,

    answerRequest(requestId, given) {
      const local = longRun.status()?.requests.find(({ request }) => request.id === requestId);
      if (!local || !longRun.running()) return false;
      if (!answerFits(local.request, given)) throw new AgentsError(t('errors.answer-invalid'));
      return send({ type: 'answer', requestId, answer: given });
    },
    revokeGrant: (id) => send({ type: 'revoke-grant', id }),
    setAsleep: (asleep) => void send({ type: 'sleep', asleep }),
    setRingState({ enabled, awake, active, busy, claim }) {
      // A claim is the person's wish of this moment: a daemon that starts later must not hear it again.
      ringState = { enabled, awake, active, busy };
      send({ type: 'ring', ...ringState, ...(claim && { claim }) });
    },
    refreshUsage: () => void send({ type: 'usage' }),
    async ask(request) {
      const run = longRun.running();
      if (!run) throw new CoreUnavailableError();
      return requests.ask(run, request);
    },

    onStatusChange: statusChanged.add,
    onThreadChanged: threadChanged.add,
    onThreadRunning: threadRunning.add,

    setMeetingCapture: (enabled) => void meeting?.setEnabled(enabled),
    startMeetingNotes: () => void meeting?.start(),
    setMeetingApp: (bundleId, setting) => void meeting?.setApp(bundleId, setting),
    addMeetingApp: (path) => void meeting?.addApp(path),

    setConversations(rows) {
      const text = JSON.stringify(rows);
      if (text !== conversationsText) conversations = [...rows];
      conversationsText = text;
      emit();
    },
    refresh() {
      if (['failed', 'unpaired', 'idle'].includes(longRun.phase())) longRun.startUnwatched();
      else emit();
    },
    async stopAll(intent) {
      if (longRun.phase() === 'disposed') return;
      await longRun.halt(() => meeting?.stop(intent));
      emit();
    },
    async dispose() {
      longRun.close();
      oneShots.close();
      await longRun.halt(() => meeting?.stop());
      statusChanged.clear();
    },
  };
}
