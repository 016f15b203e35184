/**
 * Shortcut keys as texts, "Control+Alt+V": read, written in one canonical form, and judged whether they may be a
 * shortcut at all. Outside macOS the Command key of such a text is Control.
 */

export interface KeyChord {
  control: boolean;
  alt: boolean;
  shift: boolean;
  command: boolean;
  key: string;
}

export type ShortcutFault =
  /** The system itself answers to these keys; the reason says with what. */
  | { kind: 'system'; reason: string }
  | { kind: 'needs-modifier' }
  /** With a single modifier, a letter types another character on a Mac. */
  | { kind: 'text-key' };

type Modifier = Exclude<keyof KeyChord, 'key'>;

const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ';

const KEYS = new Set([
  ...LETTERS,
  ..."0123456789-=[]\\;',./`",
  ...Array.from({ length: 24 }, (_, index) => `F${index + 1}`),
  ...['Space', 'Return', 'Up', 'Down', 'Left', 'Right'],
]);

const MODIFIER_WORDS = new Map<string, Modifier>([
  ['control', 'control'],
  ['ctrl', 'control'],
  ['alt', 'alt'],
  ['option', 'alt'],
  ['shift', 'shift'],
]);

const COMMAND_WORDS = ['command', 'cmd', 'commandorcontrol', 'cmdorctrl'];

const MAC_SYSTEM = new Map([
  ['Command+Space', 'spotlight'],
  ['Alt+Command+Space', 'finder-search'],
  ['Control+Space', 'input-source'],
  ['Control+Alt+Space', 'input-source'],
  ['Control+Command+Space', 'emoji'],
  ['Command+`', 'switch-windows'],
  ['Control+Up', 'mission-control'],
  ['Control+Down', 'app-windows'],
  ['Control+Left', 'switch-spaces'],
  ['Control+Right', 'switch-spaces'],
  ['Control+Command+Q', 'lock-screen'],
  ['Control+Command+F', 'full-screen'],
  ['Alt+Command+D', 'hide-dock'],
  ['Alt+Command+H', 'hide-others'],
]);

const WINDOWS_SYSTEM = new Map([
  ['Alt+Space', 'window-menu'],
  ['Alt+F4', 'close-window'],
]);

export function parseAccelerator(text: string, platform: string): KeyChord | undefined {
  const chord: KeyChord = { control: false, alt: false, shift: false, command: false, key: '' };
  for (const word of text.split('+')) {
    const modifier = modifierOf(word.toLowerCase(), platform);
    const key = word.length === 1 ? word.toUpperCase() : word;
    if (modifier) chord[modifier] = true;
    else if (KEYS.has(key) && !chord.key) chord.key = key;
    else return undefined;
  }
  return chord.key ? chord : undefined;
}

function modifierOf(word: string, platform: string): Modifier | undefined {
  if (COMMAND_WORDS.includes(word)) return platform === 'darwin' ? 'command' : 'control';
  return MODIFIER_WORDS.get(word);
}

export function writeAccelerator({ control, alt, shift, command, key }: KeyChord): string {
  return [control && 'Control', alt && 'Alt', shift && 'Shift', command && 'Command', key]
    .filter(Boolean)
    .join('+');
}

/** A shortcut in its one way of writing; nothing where the text names none. */
export function canonicalAccelerator(text: string, platform: string): string | null {
  const chord = parseAccelerator(text, platform);
  return chord ? writeAccelerator(chord) : null;
}

/** Why a chord can't be a shortcut, or nothing. */
export function shortcutFault(chord: KeyChord, platform: string): ShortcutFault | undefined {
  const mac = platform === 'darwin';
  const reason = (mac ? MAC_SYSTEM : WINDOWS_SYSTEM).get(writeAccelerator(chord));
  if (reason) return { kind: 'system', reason };
  if (!chord.alt && !(mac && chord.control)) return { kind: 'needs-modifier' };
  const { key, ...modifiers } = chord;
  const held = Object.values(modifiers).filter(Boolean).length;
  return mac && held === 1 && LETTERS.includes(key) ? { kind: 'text-key' } : undefined;
}

/** What is read of a keyboard event. */
export interface KeyPress {
  code: string;
  ctrlKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
  metaKey: boolean;
  /** On Windows the system's own number of the key: for a letter, the one that stands on it. */
  keyCode?: number;
}

const CODE_KEYS = new Map(
  Object.entries({
    ...{ Enter: 'Return', ArrowUp: 'Up', ArrowDown: 'Down', ArrowLeft: 'Left', ArrowRight: 'Right' },
    ...{ Minus: '-', Equal: '=', BracketLeft: '[', BracketRight: ']', Backslash: '\\', Semicolon: ';' },
    ...{ Quote: "'", Comma: ',', Period: '.', Slash: '/', Backquote: '`', Space: 'Space' },
  }),
);

/** Windows numbers a key by its letter, or by the sign that an American keyboard has there; other keyboards move both. */
const NUMBERED_KEYS = new Map(
  Object.entries({ 65: LETTERS, 186: ';=,-./`', 219: "[\\]'" }).flatMap(([first, keys]) =>
    Array.from(keys, (key, at) => [Number(first) + at, key] as const),
  ),
);

/** The chord that a press would make. The Windows key is the system's own and makes none. */
export function chordFromKeyEvent(press: KeyPress, platform: string): KeyChord | undefined {
  if (press.metaKey && platform !== 'darwin') return undefined;
  const key = keyOf(press, platform);
  if (!key || !KEYS.has(key)) return undefined;
  return { control: press.ctrlKey, alt: press.altKey, shift: press.shiftKey, command: press.metaKey, key };
}

/** Windows gives a shortcut to the key with that number, a Mac to the one in its place on an American keyboard. */
function keyOf({ code, keyCode = 0 }: KeyPress, platform: string): string | undefined {
  const numbered = platform === 'darwin' ? undefined : NUMBERED_KEYS.get(keyCode);
  return numbered ?? CODE_KEYS.get(code) ?? /(?<=^Key)[A-Z]$|(?<=^Digit)\d$|^F\d\d?$/.exec(code)?.[0];
}
