/*
 * Plays written key sequences to the recorders and compares what they report. `press` turns each
 * step into keyboard events, keeps track of what is held, and gathers the outcomes, which `short`
 * makes into plain strings. The tables cover the dictation key by platform; the last two tests
 * cover the shortcut recorder, which takes chords.
 */
import { expect, test } from 'vitest';
import {
  createAcceleratorRecorder,
  createKeyRecorder,
  type KeyRecorder,
  type Platform,
  type RecordedEvent,
} from './key-recorder.ts';

/**
 * Keyed by how a code begins, so `ControlLeft` and `ControlRight` both set `ctrlKey`.
 */
const HELD = { Control: 'ctrlKey', Alt: 'altKey', Shift: 'shiftKey', Meta: 'metaKey' } as const;

/** "+Code" goes down, "-Code" comes up, "Code" does both; what is down counts for the keys that follow. */
function press(recorder: KeyRecorder<unknown>, keys: string) {
  const down = new Set<string>();
  const outcomes: unknown[] = [];
  const eventOf = (code: string): RecordedEvent => {
    const isHeld = (name: string) => [...down].some((each) => each.startsWith(name));
    const flags = Object.entries(HELD).map(([name, flag]) => [flag, isHeld(name)]);
    return {
      code: code.replace('=AltGr', ''),
      key: code.endsWith('=AltGr') ? 'AltGraph' : code,
      repeat: false,
      ctrlKey: false,
      altKey: false,
      shiftKey: false,
      metaKey: false,
      ...Object.fromEntries(flags),
      // Answers for Fn whichever modifier is asked about.
      getModifierState: () => down.has('Fn'),
    };
  };
  for (const step of keys.split(' ')) {
    const code = step.replace(/^[+-]/, '');
    if (!step.startsWith('-')) {
      // Added before the event is made and, below, removed before the one for coming up: a
      // modifier's own press carries its flag, its release doesn't, as in a browser.
      down.add(code);
      outcomes.push(recorder.down(eventOf(code)));
    }
    if (!step.startsWith('+')) {
      down.delete(code);
      outcomes.push(recorder.up(eventOf(code)));
    }
  }
  // Steps without an outcome vanish, so an empty list means that nothing at all was reported.
  return outcomes.filter((outcome) => outcome !== undefined).map(short);
}

/**
 * A refusal of kind `text-key` labelled ⌥D becomes "refused text-key ⌥D"; parts that are missing
 * leave no blank.
 */
function short(outcome: unknown): string {
  const { kind, label = '', fault } = Object(outcome);
  return [kind, fault?.kind, label].filter(Boolean).join(' ');
}

test.each<[Platform, string, string[]]>([
  ['darwin', 'Fn', ['key fn']],
  ['darwin', 'AltRight', ['key right ⌥']],
  ['win32', 'MetaLeft', ['key left Win']],
  ['darwin', '+ControlLeft +ShiftLeft -ShiftLeft -ControlLeft', []],
  ['darwin', '+ControlLeft +AltLeft KeyD', ['key ⌃⌥D']],
  ['darwin', '+ControlLeft +AltLeft KeyD -AltLeft -ControlLeft AltLeft', ['key ⌃⌥D', 'key left ⌥']],
  ['darwin', 'F5', ['key F5']],
  ['darwin', '+Fn KeyD', ['key fn D']],
  ['darwin', '+Fn +AltLeft KeyD', ['refused text-key ⌥D']],
  ['darwin', '+MetaLeft KeyD', ['refused needs-modifier ⌘D']],
  ['win32', '+ControlLeft KeyD', ['refused needs-modifier Ctrl+D']],
  ['win32', '+AltLeft F4', ['refused system Alt+F4']],
  ['win32', '+MetaLeft KeyD', []],
  // The default hands-free key, on a keyboard where Windows reports a Control before it.
  ['win32', '+ControlLeft +AltRight=AltGr -ControlLeft -AltRight=AltGr', ['key right Alt']],
  ['darwin', 'Backspace', ['clear']],
  ['darwin', '+ShiftLeft Backspace', []],
  ['darwin', '+ShiftLeft Escape', ['escape']],
  ['darwin', 'Tab F13', []],
])('on %s, a dictation key from "%s"', (platform, keys, outcomes) => {
  expect(press(createKeyRecorder(platform), keys)).toEqual(outcomes);
});

test('a shortcut is a chord, whose faults are found by the core', () => {
  const recorder = createAcceleratorRecorder('darwin');
  // The lone `AltRight` reports nothing here, though it is a key of its own for dictation.
  expect(press(recorder, 'AltRight +AltLeft KeyD -AltLeft Delete Escape')).toEqual([
    'key ⌥D',
    'clear',
    'escape',
  ]);
});

// The two presses differ in `keyCode` alone: darwin gives both the same label, win32 only the one
// with 192.
test.each([
  ['British', 'Backquote', 223, ['⌃⌥`', undefined]],
  ['American', 'Backquote', 192, ['⌃⌥`', 'Ctrl+Alt+`']],
])('the %s %s is a shortcut only where the system can give it to that key', (_, code, keyCode, labels) => {
  const event = { code, keyCode, key: '`', ctrlKey: true, altKey: true, shiftKey: false, metaKey: false };
  const recorded = (platform: Platform) => {
    const press = { ...event, repeat: false, getModifierState: () => false };
    const outcome = createAcceleratorRecorder(platform).down(press);
    // A refusal and no outcome both end as undefined, so this test doesn't tell them apart.
    return outcome?.kind === 'key' ? outcome.label : undefined;
  };
  expect([recorded('darwin'), recorded('win32')]).toEqual(labels);
});
