import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { createHandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { scratchFolder } from '../../base/fixtures/scratch-folder.fixture.ts';
import { createRecordFile } from '../../base/record-file.ts';
import { startDictating, until } from '../fixtures/dictating.fixture.ts';
import { FOCUS_RETURN_MS } from '../service/history-requests.ts';
import type { DictationServiceDeps } from '../service/service-deps.ts';
import { createDictationAudience } from './audience.ts';
import { BAR_EVENTS } from './bar-bridge.ts';
import type { BarWindow, BarWindowOwner, Display, MenuItem } from './bar-deps.ts';
import { type Area, isBarDock } from './bar-layout.ts';
import { microphoneItems } from './bar-menu.ts';
import { createDictationBar, FOLLOW_MS, HIDE_MS } from './dictation-bar.ts';

const displayAt = (id: number, x: number): Display => {
  const bounds = { x, y: 0, width: 1440, height: 900 };
  return { id, bounds, workArea: bounds };
};
const [LAPTOP, MONITOR] = [displayAt(1, 0), displayAt(2, 1440)];
const RING_ID = '0A1B2C3D-0000-4000-8000-00000000ABCD';

function shownWindow(owner: BarWindowOwner) {
  const seen = {
    ...owner,
    reloads: 0,
    bounds: [] as Area[],
    events: [] as unknown[][],
    menu: [] as MenuItem[],
    is: { shown: false, focusable: false, focused: false, interactive: false, destroyed: false },
    configs: () => seen.events.filter(([event]) => event === BAR_EVENTS.onConfig).map(([, config]) => config),
  };
  const become = (change: Partial<typeof seen.is>) => void Object.assign(seen.is, change);
  const window: BarWindow = {
    page: { isDestroyed: () => seen.is.destroyed, send: (...event) => seen.events.push(event) },
    setBounds: (bounds) => seen.bounds.push(bounds),
    showInactive: () => become({ shown: true }),
    focus: () => become({ focused: seen.is.focusable }),
    setFocusable: (focusable) => become({ focusable }),
    setInteractive: (interactive) => become({ interactive }),
    popUp: (menu) => Object.assign(seen, { menu }),
    reload: () => Object.assign(seen, { reloads: seen.reloads + 1 }),
    destroy: () => become({ destroyed: true }),
  };
  return { seen, window };
}

/** The real dictation service with its bar. The bar has a clock of its own, for hours that pass at once. */
async function startBar(overrides?: Partial<DictationServiceDeps>) {
  const dictating = await startDictating(overrides);
  const barClock = createHandClock();
  const desk = {
    display: LAPTOP,
    isMeetingLive: false,
    sleptMs: 0,
    pills: [] as unknown[],
    opened: [] as string[],
  };
  const docksFile = join(scratchFolder(), 'dictation-bar.json');
  const windows: ReturnType<typeof shownWindow>['seen'][] = [];
  const bar = createDictationBar({
    schedule: barClock.schedule,
    now: () => barClock.now() + desk.sleptMs,
    platform: 'darwin',
    createWindow(owner) {
      const { seen, window } = shownWindow(owner);
      windows.push(seen);
      return window;
    },
    displays: { nearestPointer: () => desk.display, watch: () => () => undefined },
    audience: createDictationAudience(),
    dictation: dictating.dictation,
    docks: createRecordFile(docksFile, isBarDock),
    meetingNotes: {
      available: () => true,
      live: () => desk.isMeetingLive,
      start: () => undefined,
      place: (dock, { x }) => desk.pills.push(`${dock} ${x}`),
    },
    open: (target) => desk.opened.push(target),
    menuText: (text) => text,
  });
  onTestFinished(bar.dispose);

  function newest() {
    const window = windows.at(-1);
    if (!window) throw new Error('The bar has no window.');
    return window;
  }
  function load() {
    bar.sync();
    newest().loaded();
    return newest();
  }
  return { ...dictating, bar, barClock, desk, docksFile, windows, newest, load };
}

const choose = (menu: MenuItem[], name: string) => menu.find(({ label }) => label === name)?.click?.();

describe('the window', () => {
  it('shows once its page has loaded, sets and sends nothing while idle, and goes with the sign-in', async () => {
    const { bar, barClock, newest, dictation, signIn } = await startBar();
    bar.sync();
    const window = newest();
    expect(window.is.shown).toBe(false);
    window.loaded();
    expect(window.is).toMatchObject({ shown: true, focused: false, interactive: false });

    barClock.pass(60_000);
    bar.sync();
    expect(window.bounds).toEqual([{ x: 1376, y: 394, width: 64, height: 112 }]);
    expect(window.configs()).toMatchObject([{ dock: 'right', holdKey: 'fn', toggleKey: 'right ⌥' }]);

    signIn.owner = undefined;
    await dictation.sync();
    bar.sync();
    expect(window.is.destroyed).toBe(true);
    expect(barClock.untilNext()).toBeUndefined();
  });

  it('follows the pointer to each display’s own dock, and takes the pill along except during a meeting', async () => {
    const { bar, barClock, desk, load } = await startBar();
    const window = load();
    window.messages.setDock('bottom');
    desk.display = MONITOR;
    barClock.pass(FOLLOW_MS);
    desk.isMeetingLive = true;
    desk.display = LAPTOP;
    barClock.pass(FOLLOW_MS);

    expect(window.bounds.map(({ x }) => x)).toEqual([1376, 664, 2816, 664]);
    expect(desk.pills).toEqual(['right 0', 'bottom 0', 'right 1440']);
    desk.isMeetingLive = false;
    bar.sync();
    expect(desk.pills.at(-1)).toBe('bottom 0');
  });

  it('keeps off the side of Stage Manager, and goes back when that is free', async () => {
    const { barClock, helper, load } = await startBar();
    const window = load();
    const moveStrip = (strip: 'left' | 'right' | null) => {
      helper.events.emit({ type: 'stageManager', strip });
      barClock.pass(FOLLOW_MS);
      return window.configs().at(-1);
    };
    window.messages.setDock('left');
    expect(moveStrip('left')).toMatchObject({ dock: 'right', blocked: 'left' });
    expect(moveStrip('right')).toMatchObject({ dock: 'left', blocked: 'right' });
    window.messages.setDock('right');
    expect(moveStrip(null)).toMatchObject({ dock: 'left', blocked: null });
  });

  it('goes where it was dropped, and survives a choice of microphone, when neither can be saved', async () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    const { dictation, docksFile, load } = await startBar();
    const window = load();
    mkdirSync(`${docksFile}.tmp`);
    window.messages.setDock('bottom');
    expect(window.configs().at(-1)).toMatchObject({ dock: 'bottom' });

    vi.spyOn(dictation, 'setPrefs').mockImplementation(() => {
      throw new Error('ENOSPC');
    });
    window.requests.menu('microphone');
    choose(window.menu, 'Auto');
    expect(warn).toHaveBeenCalledTimes(2);
  });

  it('comes back after its hour, also when the window was made again and the computer slept meanwhile', async () => {
    const { barClock, desk, load } = await startBar();
    const first = load();
    first.requests.menu('full');
    choose(first.menu, 'Hide for 1 Hour');
    expect(first.configs().at(-1)).toMatchObject({ hidden: true });

    first.closed();
    desk.sleptMs = HIDE_MS - 2 * FOLLOW_MS;
    const second = load();
    first.closed();
    barClock.pass(FOLLOW_MS);
    expect(second.configs()).toMatchObject([{ hidden: true }]);
    barClock.pass(FOLLOW_MS);
    expect(second.configs()).toMatchObject([{ hidden: true }, { hidden: false }]);
  });

  it('opens the ring’s setup when the page has loaded, and gives mouse and keys back at a reload', async () => {
    const { bar, newest } = await startBar();
    bar.openRingSetup();
    const window = newest();
    expect(window.events).toEqual([]);
    window.loaded();
    expect(window.events.at(-1)).toEqual([BAR_EVENTS.onRingSetupOpen]);
    expect(window.is.focused).toBe(true);

    window.messages.setInteractive(true);
    bar.reload();
    window.loaded();
    expect(window.is).toMatchObject({ focusable: false, interactive: false });
  });

  it('lets its page arrive before it loads it anew', async () => {
    const { bar, newest } = await startBar();
    bar.sync();
    bar.reload();
    expect(newest().reloads).toBe(0);
    newest().loaded();
    newest().loaded();
    expect(newest()).toMatchObject({ reloads: 1, is: { shown: true } });
  });

  it('is not made for a ring that can’t be used', async () => {
    const { bar, windows } = await startBar({ ringAllowed: () => false });
    bar.openRingSetup();
    expect(windows).toEqual([]);
  });
});

describe('the page’s requests', () => {
  it('end a dictation only when the other application has the focus again', async () => {
    const { clock, dictation, helper, load, untilIdle } = await startBar();
    const { requests } = load();
    requests.start();
    helper.say('From the bar.');
    requests.stop();
    expect(helper.commands.at(-1)).toEqual({ type: 'returnFocus' });
    expect(dictation.state()).toMatchObject({ phase: 'listening', trigger: 'bar' });

    clock.pass(FOCUS_RETURN_MS);
    await untilIdle();
    expect(helper.pasted).toEqual(['From the bar.']);
    const latest = await requests.latest();
    expect(latest).toEqual({ id: helper.dictationId(), text: 'From the bar.', source: 'mic' });

    expect(requests.retry(latest?.id)).toBe(true);
    clock.pass(FOCUS_RETURN_MS);
    await until(() => helper.pasted.length === 2);
  });

  it('find the words of a first try also where no history is kept', async () => {
    let changes = 0;
    const { dictation, dictate, load } = await startBar({ onHistoryChanged: () => void changes++ });
    const { requests } = load();
    dictation.setPrefs({ historyDays: 0 });
    await dictate('Does it work?');
    changes = 0;
    await dictate('It does.');
    expect([await requests.latest(), changes]).toMatchObject([{ text: 'It does.', source: 'mic' }, 1]);
  });

  it('copy again what no field took, also where no history is kept', async () => {
    const { dictation, dictate, helper, load } = await startBar();
    dictation.setPrefs({ historyDays: 0 });
    helper.state.refusal = 'not_editable';
    await dictate('Where is the field?');
    helper.state.clipboard = 'something else';
    await load().requests.copy(dictation.state().notice?.historyId);
    expect(helper.state.clipboard).toBe('Where is the field?');
  });

  it('have the system ask for the microphone only while it never has', async () => {
    const pages: string[] = [];
    const { helper, load } = await startBar({ openExternal: async (address) => void pages.push(address) });
    const { requests } = load();
    const asked = () => helper.commands.filter(({ type }) => type === 'requestPermission').length;
    const others = {
      type: 'permissions',
      accessibility: 'notDetermined',
      inputMonitoring: 'granted',
    } as const;

    helper.events.emit({ ...others, microphone: 'notDetermined' });
    await requests.allow('microphone');
    await requests.allow('accessibility');
    helper.events.emit({ ...others, microphone: 'denied' });
    await requests.allow('microphone');
    expect(asked()).toBe(1);
    expect(pages).toEqual([expect.stringMatching(/Accessibility/), expect.stringMatching(/Microphone/)]);
  });

  it('change nothing with input that fails its check', async () => {
    const { desk, dictation, helper, load } = await startBar();
    const { requests, messages, bounds } = load();
    const before = { prefs: dictation.settings().prefs, commands: helper.commands.length };

    for (const wrong of [undefined, '', 'constructor'.repeat(10), Number.NaN, { id: RING_ID }]) {
      for (const name of ['ringConnect', 'ringAutoSend', 'retry'] as const)
        expect(requests[name](wrong)).toBe(false);
      expect(requests.historyText(wrong)).toBeNull();
      for (const name of ['open', 'allow', 'ringAction', 'copy'] as const) await requests[name](wrong);
      for (const hear of Object.values(messages)) hear(wrong);
    }
    expect({ prefs: dictation.settings().prefs, commands: helper.commands.length }).toEqual(before);
    expect([desk.opened.length, bounds.length]).toEqual([0, 1]);

    expect(requests.ringConnect(RING_ID)).toBe(true);
    expect(dictation.settings().prefs.ring).toEqual({ enabled: true, deviceId: RING_ID });
  });
});

const BUILT_IN = { uid: 'built-in', name: 'Built-in', transport: 'builtin', isDefault: true };
const HEADSET = { uid: 'usb', name: 'Headset', transport: 'usb' };

it.each([
  [[], null, '✓Auto'],
  [[HEADSET], null, '✓Auto | Headset'],
  [[BUILT_IN, HEADSET], 'usb', 'Auto | Built-in ✓Headset | In use: Headset'],
  [[BUILT_IN], 'usb', '✓Auto | Built-in | In use: Built-in'],
])('lists the microphones and names the one in use (%#)', (inputs, chosen, expected) => {
  const items = microphoneItems(inputs, chosen, () => undefined);
  expect(items.map(({ label = '|', checked }) => (checked ? `✓${label}` : label)).join(' ')).toBe(expected);
});

it('tells every page of the audience, whatever has become of the others', () => {
  const audience = createDictationAudience();
  const told: string[] = [];
  const page = (name: string) => ({ isDestroyed: () => name === 'gone', send: () => void told.push(name) });
  audience.add({
    ...page('failing'),
    send() {
      throw new Error('Render frame was disposed');
    },
  });
  audience.add(page('gone'));
  audience.add(page('removed'))();
  audience.add(page('there'));
  audience.send('dictationHistoryChanged');
  expect(told).toEqual(['there']);
});
