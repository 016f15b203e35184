/*
 * Builds tray menus from a quiet starting context and compares them as lines of text, the way a
 * person reads them. Each test changes only the part of the context or status it is about, so
 * whatever else shows up in its rows comes from that change. Two tests look past the text: one
 * compares whole menus through readsLike, the other looks at the icons of the rows.
 */
import { expect, test } from 'vitest';
import type { AgentConversationRow } from '../../conversation/threads/conversation-row.ts';
import type { MenuItem } from '../menus/menu-row.ts';
import { IDLE_ACTIONS } from './tray-actions.fixture.ts';
import { buildTrayMenu, readsLike, type TrayContext, type TrayStatus } from './tray-menu.ts';

/**
 * Months count from zero, so this is 5 October at 14:00 local time. The pauses below are built in
 * local time too, which keeps their texts the same in every time zone.
 */
const NOW = new Date(2026, 9, 5, 14, 0).getTime();

/**
 * Nothing waits and nothing is paused, and dictation is left out, so its rows are missing. The
 * icons are plain words that can be compared directly.
 */
const quiet: TrayContext = {
  platform: 'darwin',
  now: NOW,
  openShortcut: 'Control+Alt+Space',
  meetingCapture: true,
  meetingShortcut: { accelerator: null, taken: false },
  takingNotesIcon: 'amber ring',
  needsYou: 0,
  plans: [],
  tovra: [],
  agentIcons: {
    claude: 'claude',
    codex: 'codex',
    tovra: 'tovra',
    'acp:antigravity': 'antigravity',
    acp: 'disc',
  },
  agentDevices: [],
};
const atRest: TrayStatus = { meeting: { enabled: true, active: null }, conversations: [] };

/**
 * Passes no update item, so the application's rows are just the four entries below.
 */
const menuOf = (context: Partial<TrayContext> = {}, status: Partial<TrayStatus> = {}) =>
  buildTrayMenu({ ...atRest, ...status }, IDLE_ACTIONS, undefined, { ...quiet, ...context });

/** As a person reads a row. */
const rowText = ({ type, label, sublabel, accelerator }: MenuItem) =>
  type === 'separator' ? '—' : [label, sublabel, accelerator].filter(Boolean).join(' | ');

const APPLICATION = [
  'Open Noriva | CommandOrControl+0',
  'Settings… | CommandOrControl+,',
  '—',
  'Quit Noriva | CommandOrControl+Q',
];

test('the menu has no more than what there is to say', () => {
  // Empty groups are dropped before separators are placed, so the menu doesn't open with a line
  // when there is nothing above the application's rows.
  expect(menuOf({ meetingCapture: false }).map(rowText)).toEqual(APPLICATION);
  expect(menuOf().map(rowText)).toEqual([
    'Start meeting notes',
    '—',
    'Pause meeting notes',
    '—',
    ...APPLICATION,
  ]);
});

test('Windows shows the keys that open the application, as long as there are any', () => {
  // Without meeting capture the row that opens the application comes first, hence the index 0.
  const openRow = (openShortcut: string | null) =>
    menuOf({ platform: 'win32', meetingCapture: false, openShortcut }).map(rowText)[0];
  expect(openRow('Control+Alt+Space')).toBe('Open Noriva | Control+Alt+Space');
  expect(openRow(null)).toBe('Open Noriva');
});

// Each case is the expected text, the context that differs and, where it matters, the meeting
// status. In the last one the meeting began 3,725,000 ms before NOW: 3,600 + 120 + 5 seconds,
// shown as 1:02:05.
test.each<[string, Partial<TrayContext>, TrayStatus['meeting']?]>([
  [
    'Start meeting notes | Control+Alt+M',
    { meetingShortcut: { accelerator: 'Control+Alt+M', taken: false } },
  ],
  ['Start meeting notes | Not set up on this computer yet', {}, { enabled: false, active: null }],
  ['Resume meeting notes | Paused until 6:05 PM', { pausedUntil: new Date(2026, 9, 5, 18, 5).getTime() }],
  [
    'Resume meeting notes | Paused until tomorrow 9:00 AM',
    { pausedUntil: new Date(2026, 9, 6, 9, 0).getTime() },
  ],
  [
    'Resume meeting notes | Paused until 18:05',
    { pausedUntil: new Date(2026, 9, 5, 18, 5).getTime(), hourCycle: 'h23' },
  ],
  [
    'Taking notes · Zoom · 1:02:05',
    {},
    {
      enabled: true,
      active: { appName: 'Zoom', startedAt: new Date(NOW - 3_725_000).toISOString(), paused: false },
    },
  ],
])('the first row reads "%s"', (text, context, meeting = atRest.meeting) => {
  const [first = {}] = menuOf(context, { meeting });
  // The time format may put a narrow no-break space before AM and PM; it is made an ordinary one
  // so that the expected texts can be typed plainly.
  expect(rowText(first).replaceAll('\u202f', ' ')).toBe(text);
});

test('without a toggle key, a last dictation or the chosen microphone', () => {
  const dictation = {
    listening: false,
    hasLast: false,
    pasteLast: 'Control+Alt+V',
    microphone: 'unplugged',
    inputs: [{ uid: 'desk', name: 'Desk' }],
  };
  // The skipped third row is the dictation history.
  const [start = {}, paste = {}, , microphones] = menuOf({ meetingCapture: false, dictation });
  expect([start, paste].map(rowText)).toEqual(['Start dictation', 'Paste last dictation | Control+Alt+V']);
  // With no last dictation the row has no action, yet it still shows its keys.
  expect(paste.enabled).toBe(false);
  // The chosen uid is not among the inputs, so the mark falls back to Auto, whose uid is null.
  expect(microphones?.submenu).toMatchObject([
    { label: 'Auto', checked: true },
    { label: 'Desk', checked: false },
  ]);
});

test('a microphone that comes back under its name with another uid makes another menu', () => {
  const menuWith = (uid: string) =>
    menuOf({
      dictation: {
        listening: false,
        hasLast: false,
        pasteLast: null,
        microphone: null,
        inputs: [{ uid, name: 'Desk' }],
      },
    });
  // Each call makes new click functions, but these vanish in the JSON that readsLike compares.
  // Only the uid within the row's id tells the two menus apart, since both microphones are
  // labelled Desk.
  expect(readsLike(menuWith('first'), menuWith('first'))).toBe(true);
  expect(readsLike(menuWith('first'), menuWith('second'))).toBe(false);
});

test('a conversation that needs the person says what for', () => {
  const thread: AgentConversationRow = {
    sessionId: 'thread',
    provider: 'codex',
    title: 'Tides',
    running: false,
    needsYou: 1,
    stopUnconfirmed: false,
  };
  // Both rows have needsYou at 1; in the second the unknown outcome decides the text instead.
  const conversations = [thread, { ...thread, outcome: 'unknown' as const }];
  const rows = menuOf({ meetingCapture: false }, { conversations });
  expect(rows.slice(0, 2).map(rowText)).toEqual([
    'Codex · Tides | Needs your OK',
    "Codex · Tides | Didn't finish",
  ]);
});

test('an agent has the mark of the one that comes with the application only where it is that one', () => {
  const thread = (provider: AgentConversationRow['provider'], deviceId: string): AgentConversationRow => ({
    sessionId: `${provider} on ${deviceId}`,
    provider,
    deviceId,
    title: '',
    running: true,
    needsYou: 0,
    stopUnconfirmed: false,
  });
  const rows = menuOf(
    {
      meetingCapture: false,
      tovra: [{ sessionId: 'chat', title: 'Today' }],
      agentDevices: [
        { deviceId: 'desk', providers: { 'acp:antigravity': { available: true, builtIn: true } } },
        { deviceId: 'lap', providers: { 'acp:antigravity': { available: true } } },
      ],
    },
    {
      conversations: [
        thread('acp:antigravity', 'desk'),
        thread('acp:antigravity', 'lap'),
        thread('acp:gemini', 'desk'),
        thread('codex', 'desk'),
      ],
    },
  );
  // Only the desk's antigravity is marked builtIn. The lap's lacks that flag and gemini has no
  // mark of its own, so both get the general disc; codex keeps its mark on any device. The tovra
  // chat follows the conversations.
  expect(rows.slice(0, 5).map(({ icon }) => icon)).toEqual(['antigravity', 'disc', 'disc', 'codex', 'tovra']);
  expect(rows[4]?.sublabel).toBe('Replying');
});
