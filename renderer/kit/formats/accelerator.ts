import { parseAccelerator } from '../../../main/dictation/keys/key-spec.ts';

const MAC_KEYS = new Map([
  ['Up', '↑'],
  ['Down', '↓'],
  ['Left', '←'],
  ['Right', '→'],
  ['Return', '↩'],
]);

/** A shortcut that the user chose, as the platform writes it. One that can't be read is shown as it is stored. */
export function formatAccelerator(accelerator: string, platform: 'darwin' | 'win32'): string {
  const chord = parseAccelerator(accelerator, platform);
  if (!chord) return accelerator;
  const { control, alt, shift, command, key } = chord;
  if (platform === 'win32')
    return [control && 'Ctrl', alt && 'Alt', shift && 'Shift', key === 'Return' ? 'Enter' : key]
      .filter(Boolean)
      .join('+');
  const signs = [control && '⌃', alt && '⌥', shift && '⇧', command && '⌘'].filter(Boolean).join('');
  const label = MAC_KEYS.get(key) ?? key;
  return signs && label.length > 1 ? `${signs} ${label}` : signs + label;
}
