/*
 * Measures what a steady stream of status messages from the agents' daemon costs the process when
 * 5,000 conversations are listed. A core from the daemon's fixture is wired to the menus, to what
 * needs the person and to the meeting capture, with stubs where a desktop would be. A loop then
 * reports messages and moves the fixture's clock itself, while processor time and events for the
 * page are counted. Every benchmark sets all of this up anew, so none inherits state from another.
 */
import { setImmediate as settled } from 'node:timers/promises';
import { serialize } from 'node:v8';
import { supervising } from '../main/agents/daemon/daemon.fixture.ts';
import type { DesktopCore } from '../main/agents/daemon/desktop-core.ts';
import type { Schedule } from '../main/base/schedule.ts';
import type { AgentConversationRow } from '../main/conversation/threads/conversation-row.ts';
import { DEFAULT_COLLECTION } from '../main/library/todos/shown-todos.ts';
import { createMeetingCapture } from '../main/meetings/meeting-capture.ts';
import type { MeetingNotesState } from '../main/meetings/meeting-notes-state.ts';
import { createNeedsYou, type NeedsYou } from '../main/shell/attention/needs-you.ts';
import { createFeaturePush } from '../main/shell/features/feature-push.ts';
import { buildAppMenu } from '../main/shell/menus/app-menu.ts';
import { createShownAppMenu } from '../main/shell/menus/shown-app-menu.ts';
import { IDLE_ACTIONS } from '../main/shell/tray/tray-actions.fixture.ts';
import { buildTrayMenu } from '../main/shell/tray/tray-menu.ts';
import { wireCoreStatus } from '../main/wiring/agents/wire-core-status.ts';
import type { Benchmark } from './benchmark.ts';

const CONVERSATIONS = 5_000;
const MESSAGES_A_SECOND = 20;
/**
 * Seconds of the fixture's clock and not of real time: 20 messages in each make 1,000 in all.
 */
const SECONDS = 50;

function conversation(place: number): AgentConversationRow {
  // Minutes beyond 59 roll over into hours and days, so each row is a minute newer than the one
  // before. Place 4,999 falls on 4 January at 11:19.
  const at = new Date(Date.UTC(2026, 0, 1, 0, place)).toISOString();
  return {
    sessionId: crypto.randomUUID(),
    provider: place % 2 ? 'claude' : 'codex',
    deviceId: 'device-macbook',
    providerThreadId: crypto.randomUUID(),
    workspaceLabel: 'halyard',
    title: `Rework the billing page, part ${place}`,
    preview: `Done. I changed ${place % 9} files, and all tests still pass.`,
    running: place < 3,
    needsYou: place === 0 ? 1 : 0,
    stopUnconfirmed: false,
    createdAt: at,
    updatedAt: at,
  };
}

const MEETING_NOTES: MeetingNotesState = {
  transcribe: 'live',
  devices: { microphone: null, meetingAudio: 'all' },
  inputs: [],
};
const nothing = () => undefined;

/** Raised before its turn has a task, so that every count of what waits has to look for its conversation. */
function requestIn({ sessionId }: AgentConversationRow) {
  const options = [{ id: 'allow', label: 'Allow', kind: 'allow_once' }];
  return {
    id: 'r1',
    conversationId: sessionId,
    kind: 'permission',
    title: 'Edit?',
    payloadHash: 'a',
    options,
  };
}

/** Both menus, described and compared with what is shown. The system is handed one only when it reads differently. */
function menusOf(core: DesktopCore, needsYou: NeedsYou): () => void {
  // Made once and kept between refreshes, since it has to remember the menu shown last to compare
  // the next one with it.
  const appMenu = createShownAppMenu({
    set: nothing,
    item: nothing,
    front: { focusedHasList: () => true, focusedSidebarRail: () => false, focusedCanAttach: () => true },
  });
  return () => {
    needsYou.check();
    appMenu.show(
      buildAppMenu({
        platform: 'darwin',
        appName: 'Noriva',
        isDev: false,
        tovra: true,
        navigate: nothing,
        windows: { tab: nothing, newWindow: nothing },
        toggleSidebar: nothing,
        toggleList: nothing,
        attachFiles: nothing,
        reportProblem: nothing,
      }),
    );
    // Built anew at each refresh from the core's status at that moment, so this cost is part of
    // what is measured.
    const trayMenu = buildTrayMenu(core.getStatus(), IDLE_ACTIONS, undefined, {
      platform: 'darwin',
      now: Date.now(),
      meetingCapture: true,
      openShortcut: null,
      meetingShortcut: { accelerator: null, taken: false },
      takingNotesIcon: '',
      needsYou: needsYou.count(),
      plans: [],
      tovra: [],
      agentIcons: { claude: '', codex: '', tovra: '', 'acp:antigravity': '', acp: '' },
      agentDevices: [],
    });
    // As the tray item does, which can't be loaded without a desktop.
    JSON.stringify([trayMenu, trayMenu]);
  };
}

/** The application's own wiring of the status. Left out are the ring, the dictation bar and live text: none reads a list. */
function follow(core: DesktopCore, schedule: Schedule, toPage: (event: unknown) => void): void {
  const needsYou = createNeedsYou({
    signedIn: () => true,
    status: core.getStatus,
    plans: () => [],
    todos: async () => [],
    collection: async () => DEFAULT_COLLECTION,
    persons: async () => undefined,
    onChange: toPage,
    onList: toPage,
    refreshTray: nothing,
  });
  const refreshMenus = menusOf(core, needsYou);
  const meetingCapture = createMeetingCapture({
    signedIn: () => true,
    allowed: () => true,
    dictation: () => true,
    paused: () => false,
    core: () => core,
    onChange: nothing,
  });
  // The meeting capture's own state is overridden by a fixed one, so that a push doesn't depend on
  // the devices of the machine.
  const { pushExperiments } = createFeaturePush({
    experiments: { flags: () => ({}) },
    tovraAccess: { state: () => 'connected' },
    needsYou,
    syncMeetingShortcut: nothing,
    experimentsChanged: toPage,
    refreshMenus,
    announcements: { items: () => [] },
    dictation: { canRun: () => true, sync: nothing },
    meetingCapture: { ...meetingCapture, state: () => MEETING_NOTES },
  });
  // Comes last, because it takes the capture, the push and the menus made above.
  wireCoreStatus(core, {
    ringHolder: nothing,
    meetingCapture,
    syncLive: nothing,
    dictationBar: { sync: nothing },
    quietBanners: { release: nothing },
    pushFeatures: pushExperiments,
    coreChanged: toPage,
    refreshMenus,
    schedule,
  });
}

/** Some seconds of a daemon's messages, with one window open. */
async function underMessages(unsentAt: (message: number) => number) {
  const { core, clock, running } = supervising();
  const rows = Array.from({ length: CONVERSATIONS }, (_, place) => conversation(place));
  // Agrees with the rows: conversation() marks the first three as running. The request belongs to
  // the second row, while the first has a count in its own row.
  const atWork = { running: 3, requests: rows.slice(1, 2).map((row) => ({ request: requestIn(row) })) };
  let pageEvents = 0;
  // Serialised as an event has to be on its way to another process, so that this cost falls into
  // the share too.
  follow(core, clock.schedule, (event) => {
    pageEvents += 1;
    serialize(event);
  });
  const daemon = await running(atWork);
  core.setConversations(rows);
  // Gives whatever the start put off ten seconds to happen, before the events are set back to zero
  // and the processor time is read.
  clock.pass(10_000);
  pageEvents = 0;

  // All of the time that this process works, garbage included, and none in which others have the machine.
  const before = process.cpuUsage();
  for (let message = 0; message < MESSAGES_A_SECOND * SECONDS; message++) {
    daemon.report({ ...atWork, unsent: unsentAt(message) });
    // Moves the clock by 50 ms, which lets timers due by then run without a real wait.
    clock.pass(1000 / MESSAGES_A_SECOND);
    // A real turn of the event loop, so that promises and callbacks set off by one message are
    // worked through before the next.
    await settled();
  }
  const { user, system } = process.cpuUsage(before);
  // cpuUsage counts in microseconds. 2.5 s of work for the 50 s that the clock has passed give
  // 2,500,000 / 50,000,000 = 0.05, which is just the limit.
  return { pageEvents, share: (user + system) / (SECONDS * 1_000_000) };
}

export const benchmarks: Benchmark[] = [
  {
    name: 'share of the event loop for 20 unchanged status messages a second, with 5,000 conversations',
    limit: 0.05,
    run: async () => (await underMessages(() => 0)).share,
  },
  {
    name: 'the same when every message brings a change',
    limit: 0.05,
    // Counts from 1 to 1,000, so no message repeats the number of the one before.
    run: async () => (await underMessages((message) => message + 1)).share,
  },
  {
    name: 'page events for 1,000 unchanged status messages',
    limit: 0,
    // With a limit of 0, a single event for the page is already too many.
    run: async () => (await underMessages(() => 0)).pageEvents,
  },
];
