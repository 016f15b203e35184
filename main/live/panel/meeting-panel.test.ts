import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate as settle } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { createHandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { createMeetingPanel } from './meeting-panel.ts';
import type { PanelMeeting, PanelState, Rectangle } from './panel-messages.ts';
import { keepPlacement } from './panel-placement.ts';
import type { PanelWindow, PanelWindows } from './panel-windows.ts';

const FIRST = { id: 1, workArea: { x: 0, y: 0, width: 1920, height: 1040 } };
const SECOND = { id: 2, workArea: { x: 1920, y: 0, width: 1000, height: 1000 } };
const HIDDEN: PanelState = { kind: 'hidden' };
const PROMPT: PanelState = { kind: 'prompt', app: 'Zoom', mode: 'ask' };
const LIVE = { meetingId: 'one', lines: [], liveText: 'on' as const };

function fakeWindow() {
  const seen = { frame: { x: 0, y: 0, width: 0, height: 0 }, visible: false, hasKeys: false, through: false };
  const sent: unknown[][] = [];
  const window: PanelWindow = {
    loaded: Promise.resolve(true),
    send: (name, ...fields) => void sent.push([name, ...fields]),
    frame: () => seen.frame,
    moveTo: (frame) => (seen.frame = frame),
    isVisible: () => seen.visible,
    show: () => (seen.visible = true),
    hide: () => (seen.visible = false),
    destroy: () => (seen.visible = false),
    takeKeys: () => (seen.hasKeys = true),
    giveKeysBack: () => (seen.hasKeys = false),
    letMouseThrough: (through) => (seen.through = through),
    reload() {},
  };
  return { window, seen, sent };
}

function setUp(placementFile?: string) {
  const clock = createHandClock();
  const [{ window, seen, sent }, tooltip] = [fakeWindow(), fakeWindow()];
  let page: Parameters<PanelWindows['open']>[0] | undefined;
  const passedOn: unknown[] = [];
  const readings: boolean[] = [];
  const matching = ({ x }: Rectangle) => (x < SECOND.workArea.x ? FIRST : SECOND);
  const panel = createMeetingPanel({
    ...clock,
    placementFile,
    windows: {
      open(on) {
        page = on;
        return window;
      },
      openTooltip: () => tooltip.window,
    },
    displays: {
      all: () => [FIRST, SECOND],
      primary: () => FIRST,
      matching,
      underPointer: () => matching(seen.frame),
      fromPhysical: (frame) => ({ ...frame, x: frame.x / 2 }),
    },
    iconOf: async (path) => `picture of ${path}`,
    readingNewest: (reading) => readings.push(reading),
  });
  panel.onAction((action) => passedOn.push(action));
  panel.onMeeting((action) => passedOn.push(action));

  async function show(...shown: Parameters<typeof panel.show>): Promise<void> {
    panel.show(...shown);
    await settle();
  }
  const meeting = (fields: Partial<PanelMeeting> = {}): PanelMeeting => ({
    kind: 'meeting',
    meetingId: 'one',
    app: 'Zoom',
    seconds: 10,
    at: clock.now(),
    paused: false,
    devices: { inputs: [], microphone: null, meetingAudio: 'all', appAudio: false },
    ...fields,
  });
  const say = (name: string, ...fields: unknown[]) => page?.message(name, ...fields);
  const frame = () => [seen.frame.x, seen.frame.y, seen.frame.width, seen.frame.height];
  return {
    panel,
    clock,
    window,
    seen,
    sent,
    tooltip,
    passedOn,
    readings,
    show,
    meeting,
    say,
    frame,
    page: () => page,
  };
}

test('a prompt comes on the display of its call, with its icon, and the window is fitted to it', async () => {
  const { panel, show, say, sent, frame } = setUp();
  panel.show({ kind: 'mistake', meetingId: 'overtaken' });
  await show(PROMPT, { x: 4000, y: 0, width: 800, height: 600 }, 'Zoom.exe');
  expect(sent).toEqual([
    ['state', PROMPT, false, 'right'],
    ['icon', 'Zoom', 'picture of Zoom.exe'],
  ]);
  expect(frame()).toEqual([2192, 300, 720, 44]);

  say('fit', 300.2, 40.5);
  for (const size of [
    [1201, 30],
    [0, 30],
    [Number.NaN, 30],
    ['300', 30],
  ])
    say('fit', ...size);
  expect(frame()).toEqual([2611, 300, 301, 41]);
  await show({ kind: 'problem', problem: 'systemAudio' });
  expect(frame()).toEqual([2624, 300, 288, 150]);
});

test('a question has its whole time on a slow computer too, where its window takes long to load', async () => {
  const { window, show, passedOn, seen } = setUp();
  let load = (_: boolean) => {};
  window.loaded = new Promise((resolve) => (load = resolve));
  await show(PROMPT);
  expect([passedOn, seen.visible]).toEqual([['holdPrompt'], false]);
  load(true);
  await settle();
  expect([passedOn, seen.visible]).toEqual([['holdPrompt', 'releasePrompt'], true]);
});

test('it opens, widens and folds by itself, and gives the keyboard back', async () => {
  const { panel, show, meeting, say, seen, frame, passedOn, readings } = setUp();
  await show(meeting());
  expect([frame(), seen.through]).toEqual([[1890, 312, 22, 110], true]);
  say('pointer', true);
  expect(seen.through).toBe(false);

  for (const action of ['expand', 'askWide', 'focusNotes', 'pause', 'launch']) say('action', action);
  say('reading', true);
  say('pointer', false);
  expect([frame(), seen.hasKeys, seen.through, readings]).toEqual([
    [1504, 312, 408, 388],
    true,
    false,
    [true],
  ]);

  panel.pageInFront(true);
  expect([frame()[2], seen.hasKeys, readings]).toEqual([22, false, [true, false]]);
  say('action', 'expand');
  expect(frame()[2]).toBe(408);
  await show(meeting({ meetingId: 'two' }));
  expect(frame()[2]).toBe(308);
  expect(passedOn).toEqual(['pause']);
});

test('an ended meeting is shown with its length and its last lines, unless it was discarded', async () => {
  const { panel, clock, show, meeting, say, sent, seen } = setUp();
  const ending: PanelState = { kind: 'ending', meetingId: 'one', ready: false, capsuleOff: true };
  await show(meeting());
  say('action', 'expand');
  panel.live(LIVE);
  panel.notes({ meetingId: 'one', rev: 1, text: 'typed' });
  clock.pass(5_000);
  await show(HIDDEN);
  expect(seen.visible).toBe(false);

  sent.length = 0;
  await show(ending);
  expect(sent).toEqual([
    ['state', { ...ending, meeting: { app: 'Zoom', seconds: 15 } }, true, 'right'],
    ['live', LIVE],
  ]);
  expect(seen.visible).toBe(true);

  // So are those of a short one that was kept.
  await show(meeting());
  for (const state of [HIDDEN, { kind: 'mistake', meetingId: 'one' } as const, HIDDEN, ending])
    await show(state);
  expect(sent.at(-1)).toEqual(['live', LIVE]);
  panel.forget();
  await show(ending);
  expect(seen.visible).toBe(false);
});

test('who types as the call ends goes on in the panel, and not in the application below', async () => {
  const { clock, show, meeting, say, seen, sent, passedOn } = setUp();
  const mistake: PanelState = { kind: 'mistake', meetingId: 'one' };
  await show(meeting());
  for (const action of ['expand', 'focusNotes']) say('action', action);
  say('typed');
  await show(HIDDEN);
  clock.pass(4_000);
  say('typed');
  await show(mistake);
  clock.pass(4_000);
  expect([seen.visible, seen.hasKeys]).toEqual([true, true]);
  clock.pass(1_000);
  await settle();
  expect([seen.hasKeys, sent.at(-1)?.[1]]).toEqual([false, mistake]);

  // What is typed behind its end makes the meeting no longer.
  await show(meeting());
  say('typed');
  await show(HIDDEN);
  clock.pass(4_000);
  await show({ kind: 'ending', meetingId: 'one', ready: false });
  clock.pass(1_000);
  await settle();
  expect(sent.at(-1)?.[1]).toMatchObject({ kind: 'ending', meeting: { seconds: 10 } });

  // Nor does a question run out behind it.
  await show(meeting());
  say('typed');
  await show(PROMPT);
  expect(passedOn).toEqual(['holdPrompt']);
  clock.pass(5_000);
  await settle();
  expect([passedOn, sent.at(-1)?.[1]]).toEqual([['holdPrompt', 'releasePrompt'], PROMPT]);

  // Who has left the field waits for nothing.
  await show(meeting());
  say('action', 'focusNotes');
  say('typed');
  await show(HIDDEN);
  say('action', 'blurNotes');
  expect([seen.visible, seen.hasKeys]).toEqual([false, false]);
});

test('a page that loads again gets everything of its meeting, and nothing of another', async () => {
  const { panel, clock, show, meeting, say, sent, frame, page } = setUp();
  const notes = { meetingId: 'one', rev: 3, text: 'typed' };
  panel.notes(notes);
  await show(meeting());
  sent.length = 0;
  panel.live({ ...LIVE, meetingId: 'other' });
  panel.askAdded('other', 'request', true);
  page()?.loaded();
  expect(sent).toEqual([
    ['state', meeting(), false, 'right'],
    ['notes', notes],
  ]);

  for (const action of ['expand', 'askWide']) say('action', action);
  page()?.loaded();
  expect(frame()[2]).toBe(308);

  // A crash that the panel's end overtakes opens nothing.
  const crashed = page();
  crashed?.crashed();
  panel.close();
  clock.pass(1_000);
  expect(page()).toBe(crashed);
});

test('where the person put it holds against the host until the next meeting, and is kept', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'noriva-pill-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const file = join(folder, 'meeting-pill.json');
  const { panel, show, meeting, say, frame, tooltip } = setUp(file);
  await show(meeting());

  say('drag', -900, 0, false);
  say('drag', -1800, 88, false);
  say('tooltip', { title: 'Zoom' });
  await settle();
  expect([tooltip.sent, tooltip.seen.frame.x]).toEqual([[['tooltip', { title: 'Zoom' }, 'left']], 120]);
  say('drag', -1800, 88, true);
  panel.placePill('bottom', 0.5, SECOND.workArea);
  expect(frame()).toEqual([8, 400, 22, 110]);

  say('action', 'expand');
  expect(tooltip.seen.visible).toBe(false);
  say('resize', 500, false);
  say('resize', 112, true);
  expect(frame()).toEqual([8, 400, 308, 500]);

  await show(meeting({ meetingId: 'two' }));
  say('resize', 50, true);
  expect(frame()).toEqual([2136, 694, 568, 298]);
  await expect
    .poll(() => keepPlacement(file).get())
    .toEqual({ edge: 'bottom', alongFraction: 0.5, open: true, panelHeight: 500 });
});

test('a flush of the notes ends with its own acknowledgement, its time or its window', async () => {
  const { panel, clock, show, meeting, say, page, passedOn } = setUp();
  await panel.flushNotes();
  await show(meeting());

  const answered = panel.flushNotes();
  await expect(panel.flushNotes()).rejects.toThrow('already pending');
  say('notesFlushed', 1);
  await answered;

  const silent = panel.flushNotes();
  await settle();
  say('notesFlushed', 1);
  clock.pass(2_000);
  await expect(silent).rejects.toThrow('did not acknowledge');

  const closed = panel.flushNotes();
  await settle();
  page()?.closed();
  await expect(closed).rejects.toThrow('closed before');
  say('action', 'end');
  expect(passedOn).toEqual([]);
});

const ASK = { type: 'ask', meetingId: 'one', requestId: 'r', question: 'Why?', files: [] };
const FILE = { kind: 'path', path: '/plans/berths.pdf' };

test.each([
  ['trimmed, without other fields', { ...ASK, question: ' Why? ', files: undefined, admin: true }, [ASK]],
  [
    'of files alone',
    { ...ASK, question: ' ', files: [{ ...FILE, x: 1 }] },
    [{ ...ASK, question: '', files: [FILE] }],
  ],
  ['blank', { ...ASK, question: '  ' }, []],
  ['too long', { ...ASK, question: 'Why?'.padEnd(4_001) }, []],
  ['with one bad file', { ...ASK, files: [FILE, { kind: 'path', path: '../secret' }] }, []],
  ['of too long an id', { ...ASK, meetingId: 'x'.repeat(101) }, []],
  ['on half a revision', { type: 'notesEdit', meetingId: 'one', baseRev: 1.5, text: '' }, []],
  ['of an unknown type', { type: 'constructor', meetingId: 'one' }, []],
])('a meeting action %s', async (_, action, expected) => {
  const { show, meeting, say, passedOn } = setUp();
  await show(meeting());
  say('meeting', action);
  expect(passedOn).toEqual(expected);
});

test('a window whose page did not load is opened anew, or no call would be asked about until the next start', async () => {
  const { show, window, seen, sent, clock } = setUp();
  window.loaded = Promise.resolve(false);
  await show(PROMPT);
  expect([seen.visible, sent]).toEqual([false, []]);
  window.loaded = Promise.resolve(true);
  clock.pass(1_000);
  await settle();
  expect([seen.visible, sent]).toEqual([true, [['state', PROMPT, false, 'right']]]);
});
