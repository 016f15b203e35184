/**
 * The computer as the macOS helper and the Windows input helper know it: the dictation keys, another application's
 * field, the ring, and the pill that the macOS helper draws. Controls wait until a helper is there to notice them.
 */
import { EventEmitter, once } from 'node:events';
import type { HelperPanelMessage } from '../../../main/meetings/helper/helper-protocol.ts';
import type { FieldKind, FromHelper, Pill, PillButton, ToHelper } from '../../programs/helper-link.ts';
import { inPassing } from '../browser/devtools.ts';
import { system, systemChanges } from '../computer/system.ts';
import { systemPreferences } from '../computer/system-preferences.ts';
import { clipboard } from '../desktop-page/clipboard.ts';
import { BrowserWindow } from '../windows/window.ts';
import { programLinks } from './links.ts';

/** On Windows these are the default keys; the macOS helper takes them for whichever the person chose. */
const KEYS = {
  hold: { vk: 163, scan: 0xe01d },
  toggle: { vk: 165, scan: 0xe038 },
  escape: { vk: 27, scan: 1 },
  f8: { vk: 119, scan: 66 },
};

interface HelperRun {
  watchesKeys?: boolean;
  hasRing?: boolean;
  pill?: Pill;
}

interface Computer {
  field: FieldKind;
  /** What is typed goes into the application itself, where the person clicked last. */
  isInNoriva: boolean;
  text: string;
  isAccessible: boolean;
  isKeyHeld: boolean;
  isRingHeld: boolean;
}

export const computer: Computer = {
  field: 'plain',
  isInNoriva: false,
  text: '',
  isAccessible: true,
  isKeyHeld: false,
  isRingHeld: false,
};
let run: HelperRun = {};
const changes = new EventEmitter().setMaxListeners(0);

const links = programLinks<FromHelper, ToHelper>('helper', {
  linked() {
    run = {};
    tellSurroundings();
  },
  hear(message) {
    if (message.type === 'watching') run.watchesKeys = message.keys;
    if (message.type === 'ring') run.hasRing = message.connected;
    if (message.type === 'pill') run.pill = message;
    if (message.type === 'type') type(message.text);
    if (message.type === 'copy') void clipboard.writeText(message.text);
    if (message.type === 'askMicrophone') void systemPreferences.askForMediaAccess('microphone');
    changes.emit('change');
  },
});
systemChanges.on('microphone', tellSurroundings);

function type(text: string): void {
  const page = computer.isInNoriva ? BrowserWindow.getFocusedWindow()?.webContents.page() : undefined;
  if (page) void page.then(({ devtools }) => inPassing(devtools.send('Input.insertText', { text })));
  else computer.text += text;
}

export const helperRun = (): HelperRun | undefined => (links.isRunning() ? run : undefined);

function tellSurroundings(): void {
  const microphone = system.microphone === 'not-determined' ? 'notDetermined' : system.microphone;
  const accessibility = computer.isAccessible ? 'granted' : 'denied';
  links.tell({ type: 'surroundings', field: computer.field, microphone, accessibility });
}

async function tellWhen(isReady: (run: HelperRun) => unknown, ...messages: ToHelper[]): Promise<void> {
  while (!isReady(helperRun() ?? {})) await once(changes, 'change');
  for (const message of messages) links.tell(message);
}

function moveKey(key: keyof typeof KEYS, ...downs: boolean[]): Promise<void> {
  if (key === 'hold') computer.isKeyHeld = downs.at(-1) === true;
  const moves = downs.map((down): ToHelper => ({ type: 'key', ...KEYS[key], down }));
  return tellWhen(({ watchesKeys }) => watchesKeys, ...moves);
}

function moveRing(down: boolean): Promise<void> {
  computer.isRingHeld = down;
  return tellWhen(({ hasRing }) => hasRing, { type: 'ring', down });
}

export const helperControls = {
  holdDictationKey: () => moveKey('hold', true),
  releaseDictationKey: () => moveKey('hold', false),
  /** The key for dictating hands-free. */
  pressToggleKey: () => moveKey('toggle', true, false),
  pressEscape: () => moveKey('escape', true, false),
  /** A key that a person may choose for dictation instead. */
  pressF8: () => moveKey('f8', true, false),
  areKeysWatched: () => helperRun()?.watchesKeys === true,

  focusField(field: FieldKind): void {
    Object.assign(computer, { field, isInNoriva: false });
    tellSurroundings();
  },
  focusNoriva(): void {
    Object.assign(computer, { field: 'plain', isInNoriva: true });
    tellSurroundings();
  },
  /** All that was pasted into the other application. A press of Return is a line feed. */
  fieldText: () => computer.text,
  clearField(): void {
    computer.text = '';
  },
  clipboardText: () => clipboard.readText(),
  /** Macs only. */
  allowAccessibility(isAllowed: boolean): void {
    computer.isAccessible = isAllowed;
    tellSurroundings();
  },

  pressRing: () => moveRing(true),
  releaseRing: () => moveRing(false),
  isRingConnected: () => helperRun()?.hasRing === true,

  /** The macOS helper's; on Windows the pill is a window of the application. */
  pill: () => helperRun()?.pill,
  pressPill: (button: PillButton) =>
    tellWhen(({ pill }) => (button === 'accept' || button === 'decline' ? pill?.offer : pill?.meeting), {
      type: 'pill',
      button,
    }),
  /** Anything else that a person can do in that pill's panel. */
  actInPanel: (message: HelperPanelMessage) => tellWhen(({ pill }) => pill, { type: 'panel', message }),

  crashHelper(): void {
    run = {};
    links.tell({ type: 'crash' });
  },
};
