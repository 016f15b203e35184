/** Keys as menus and global shortcuts name them, in one form for the played system: "alt+meta+M". */
import { played } from '../computer/platform.ts';

const COMMAND = played === 'darwin' ? 'meta' : 'control';
const MODIFIERS: Record<string, string> = {
  commandorcontrol: COMMAND,
  cmdorctrl: COMMAND,
  command: 'meta',
  cmd: 'meta',
  super: 'meta',
  meta: 'meta',
  control: 'control',
  ctrl: 'control',
  alt: 'alt',
  option: 'alt',
  shift: 'shift',
};

export function canonical(accelerator: string): string {
  const words = accelerator.split('+');
  const modifiers = words.flatMap((word) => MODIFIERS[word.toLowerCase()] ?? []);
  const key = words.find((word) => !(word.toLowerCase() in MODIFIERS)) ?? '';
  return [...modifiers.sort(), key.toUpperCase()].join('+');
}

const SHOWN =
  played === 'darwin'
    ? { control: '⌃', alt: '⌥', shift: '⇧', meta: '⌘' }
    : { meta: 'Win+', control: 'Ctrl+', alt: 'Alt+', shift: 'Shift+' };

/** As the played system writes keys in its menus. */
export function shownKeys(accelerator: string): string {
  const held = canonical(accelerator).split('+');
  const modifiers = Object.entries(SHOWN).filter(([modifier]) => held.includes(modifier));
  return modifiers.map(([, sign]) => sign).join('') + accelerator.split('+').at(-1);
}

export interface PressedKey {
  key: string;
  code: string;
  control: boolean;
  meta: boolean;
  alt: boolean;
  shift: boolean;
}

const SIGNS: Record<string, string> = {
  Comma: ',',
  Period: '.',
  Slash: '/',
  Semicolon: ';',
  Quote: "'",
  BracketLeft: '[',
  BracketRight: ']',
  Backslash: '\\',
  Backquote: '`',
  Minus: '-',
  Equal: '=',
  Enter: 'RETURN',
};

/** A Mac goes by the key's place on the keyboard, Windows by the letter that the key has there. */
export function canonicalOf({ key, code, ...held }: PressedKey): string {
  const modifiers = (['alt', 'control', 'meta', 'shift'] as const).filter((modifier) => held[modifier]);
  const letter = played !== 'darwin' && /^[a-z]$/i.test(key) ? key : undefined;
  const pressed = letter ?? SIGNS[code] ?? code.replace(/^(Key|Digit|Arrow)/, '');
  return [...modifiers, pressed.toUpperCase()].join('+');
}
