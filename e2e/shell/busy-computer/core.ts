/**
 * A computer on which everything goes on at once, as far as the tray shows it: meetings and dictation can be begun
 * and ended, agents work and ask. Where a row leads is said in the log, and so is each menu that is set.
 */
import { app, BrowserWindow, Tray } from 'electron';
import { chooseLanguage } from '../../../catalogs/app-language.ts';
import { chosenAppLanguage } from '../../../catalogs/languages.ts';
import type { PlanRecord } from '../../../main/agents/messages/plan-record.ts';
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import { createSessionEndWindow } from '../../../main/shell/life/session-end-window.ts';
import { wireTray } from '../../../main/wiring/shell/wire-tray.ts';

const HOUR_MS = 3_600_000;

let meeting: { appName: string; startedAt: string; paused: boolean } | null = null;
let pausedUntil: number | null = null;
let listening = false;
let microphone: string | null = 'unplugged';

function thread(sessionId: string, provider: ConversationProvider, title: string): AgentConversationRow {
  return { sessionId, provider, title, running: true, needsYou: 0, stopUnconfirmed: false };
}

const plan: PlanRecord = {
  id: 'move',
  sessionId: 'trip',
  status: 'proposed',
  steps: [{ id: 'one', provider: 'claude', status: 'waiting' }],
};

const say = (what: string) => console.log(`[chosen] ${what}`);

/** What a choice changes shows in the menu at once. */
function changing<Arguments extends unknown[]>(change: (...args: Arguments) => void) {
  return (...args: Arguments) => {
    change(...args);
    refresh();
  };
}

const startMeetingNotes = changing(() => {
  pausedUntil = null;
  meeting = { appName: 'Zoom', startedAt: new Date().toISOString(), paused: false };
});

const tray = wireTray({
  platform: process.platform,
  hourCycle: { last: () => undefined },
  inUserData: (...path) => [app.getPath('userData'), ...path].join('/'),
  windows: {
    showMainWindow: () => say('windows'),
    navigate: (target) => say(typeof target === 'string' ? target : JSON.stringify(target)),
  },
  refreshMenus: () => refresh(),
  needsYou: () => 3,
  openConversation: (sessionId) => say(sessionId),
  shortcuts: { accelerator: () => 'Control+Alt+M', status: () => 'unavailable' },
  core: {
    getStatus: () => ({
      meeting: { enabled: true, active: meeting },
      conversations: [
        { ...thread('files', 'acp:antigravity', 'Sort the photographs'), activity: 'search' },
        { ...thread('billing', 'codex', 'Rework the billing page'), activity: 'edit' },
        { ...thread('ferry', 'claude', 'Find a ferry that takes bicycles on board'), needsYou: 1 },
        thread('letters', 'acp:gemini', 'Answer Q&A letters'),
      ],
    }),
  },
  agentsStatus: { get: () => ({ devices: [], plans: [plan, { ...plan, status: 'running' }] }) },
  tovraWorking: () => [{ sessionId: 'chat', title: 'What is on today?' }],
  meetingCapture: { isOn: () => true },
  meetingPreferences: {
    pausedUntil: () => pausedUntil,
    pause: changing((length) => {
      pausedUntil = Date.now() + (length === 'hour' ? 1 : 24) * HOUR_MS;
    }),
    resume: changing(() => {
      pausedUntil = null;
    }),
  },
  meetingHost: {
    end: changing(() => {
      meeting = null;
    }),
  },
  startMeetingNotes,
  dictation: {
    menu: () => ({
      enabled: true,
      listening,
      hasLast: true,
      inputs: [{ uid: 'desk', name: 'Desk microphone' }],
      prefs: { toggle: { kind: 'modifier', which: 'rightOption' }, pasteLast: 'Control+Alt+V', microphone },
    }),
    toggle: changing(() => {
      listening = !listening;
    }),
    pasteLast: () => say('paste'),
    setPrefs: changing((change) => {
      microphone = change.microphone;
    }),
  },
});

function refresh(): void {
  chooseLanguage(chosenAppLanguage('system', app.getPreferredSystemLanguages()));
  tray.refresh(undefined);
}

const { setContextMenu } = Tray.prototype;
Tray.prototype.setContextMenu = function set(menu) {
  console.log('[menu set]');
  setContextMenu.call(this, menu);
};

app.on('window-all-closed', () => undefined);
app.on('activate', refresh);
void app.whenReady().then(() => {
  const window = new BrowserWindow({ title: 'Noriva' });
  void window.loadURL('data:text/html,<title>Noriva</title>');
  tray.open(process.platform === 'win32' ? createSessionEndWindow() : undefined);
  refresh();
});
