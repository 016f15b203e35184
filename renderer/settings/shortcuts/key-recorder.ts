/**
 * What the keys come to that are pressed while a shortcut is recorded. A dictation key may be a lone modifier, which
 * is known only once it is let go; a shortcut of the system needs a chord.
 */
import { KEY_CODES } from '../../../main/dictation/keys/key-codes.ts';
import { formatKeySpec } from '../../../main/dictation/keys/key-label.ts';
import {
  chordFromKeyEvent,
  type KeyChord,
  type KeyPress,
  type ShortcutFault,
  shortcutFault,
  writeAccelerator,
} from '../../../main/dictation/keys/key-spec.ts';
import type { ChordModifier, KeySpec, ModifierKey } from '../../../main/dictation/trigger-key.ts';
import { formatAccelerator } from '../../kit/formats/accelerator.ts';

export type Platform = 'darwin' | 'win32';

export interface RecordedEvent extends KeyPress {
  key: string;
  repeat: boolean;
  getModifierState: (modifier: 'Fn') => boolean;
}

export type RecorderOutcome<Value> =
  | { kind: 'escape' | 'clear' }
  | { kind: 'refused'; fault: ShortcutFault; label: string }
  | { kind: 'key'; value: Value; label: string };

export interface KeyRecorder<Value> {
  down: (event: RecordedEvent) => RecorderOutcome<Value> | undefined;
  up: (event: RecordedEvent) => RecorderOutcome<Value> | undefined;
}

/**
 * Windows' number for ` on British keyboards and ! on French ones. No shortcut can ask for that key: it would be given
 * to the one that has this number on an American keyboard.
 */
const NAMELESS = 223;

export function createAcceleratorRecorder(platform: Platform): KeyRecorder<string> {
  return {
    down(event) {
      const outcome = commandOf(event);
      if (outcome || event.repeat) return outcome;
      if (platform === 'win32' && event.keyCode === NAMELESS) return undefined;
      const chord = chordFromKeyEvent(event, platform);
      if (!chord) return undefined;
      const value = writeAccelerator(chord);
      return { kind: 'key', value, label: formatAccelerator(value, platform) };
    },
    up: () => undefined,
  };
}

const MODIFIER_CODES = new Map<string, ModifierKey>([
  ['AltLeft', 'leftOption'],
  ['AltRight', 'rightOption'],
  ['MetaLeft', 'leftCommand'],
  ['MetaRight', 'rightCommand'],
  ['ControlLeft', 'leftControl'],
  ['ControlRight', 'rightControl'],
  ['ShiftLeft', 'leftShift'],
  ['ShiftRight', 'rightShift'],
  ['Fn', 'fn'],
]);

export function createKeyRecorder(platform: Platform): KeyRecorder<KeySpec> {
  const held = new Set<string>();
  /** The modifier that was pressed with nothing else, and may still turn out to be meant alone. */
  let alone: ModifierKey | undefined;

  const taken = (value: KeySpec) => ({
    kind: 'key' as const,
    value,
    label: formatKeySpec(value, platform),
  });

  return {
    down(event) {
      if (event.repeat) return undefined;
      const modifier = modifierOf(event);
      if (!modifier) {
        alone = undefined;
        return commandOf(event) ?? chordOf(event, platform, taken);
      }
      // Where the key types further characters, Windows reports a left Control that nobody pressed before it.
      if (event.key === 'AltGraph') held.delete('ControlLeft');
      alone = held.size === 0 ? modifier : undefined;
      held.add(event.code || 'Fn');
      return undefined;
    },

    up(event) {
      const modifier = modifierOf(event);
      if (!modifier) return undefined;
      held.delete(event.code || 'Fn');
      if (held.size > 0) return undefined;
      const which = alone;
      alone = undefined;
      return which === modifier ? taken({ kind: 'modifier', which }) : undefined;
    },
  };
}

function modifierOf({ code, key }: RecordedEvent): ModifierKey | undefined {
  return MODIFIER_CODES.get(code) ?? (key === 'Fn' ? 'fn' : undefined);
}

/** What ends the recording without a key. */
function commandOf(event: RecordedEvent): { kind: 'escape' | 'clear' } | undefined {
  if (event.repeat) return undefined;
  if (event.code === 'Escape') return { kind: 'escape' };
  const bare = !event.ctrlKey && !event.altKey && !event.shiftKey && !event.metaKey;
  return bare && ['Backspace', 'Delete'].includes(event.code) ? { kind: 'clear' } : undefined;
}

function chordOf(
  event: RecordedEvent,
  platform: Platform,
  taken: (spec: KeySpec) => RecorderOutcome<KeySpec>,
): RecorderOutcome<KeySpec> | undefined {
  const chord = chordFromKeyEvent(event, platform);
  const keyCode = KEY_CODES.get(event.code);
  if (!chord || keyCode === undefined) return undefined;

  const fn = event.getModifierState('Fn');
  const fault = shortcutFault(chord, platform);
  const needsNone = fn || /^F\d\d?$/.test(chord.key);
  if (fault && !(fault.kind === 'needs-modifier' && needsNone))
    return { kind: 'refused', fault, label: formatAccelerator(writeAccelerator(chord), platform) };
  return taken({ kind: 'chord', keyCode, modifiers: modifiersOf(chord, fn) });
}

function modifiersOf({ control, alt, shift, command }: KeyChord, fn: boolean): ChordModifier[] {
  const held: [boolean, ChordModifier][] = [
    [fn, 'fn'],
    [control, 'control'],
    [alt, 'option'],
    [shift, 'shift'],
    [command, 'command'],
  ];
  return held.flatMap(([isHeld, modifier]) => (isHeld ? [modifier] : []));
}
