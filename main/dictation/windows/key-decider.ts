/**
 * Decides what the keys mean for dictation. A dictation key is often a modifier, which people also use in shortcuts:
 * so a toggle counts only when it was pressed alone, and a hold is taken back when another key follows soon.
 */
import type { KeyAction } from '../helper-events.ts';
import { CHORD_MODIFIERS, type KeySpec } from '../trigger-key.ts';
import {
  ALTGR_CONTROL_SCAN,
  CHORD_VKS,
  MODIFIER_VK,
  SCAN_BY_MAC_KEY,
  VK_ESCAPE,
  VK_LCONTROL,
} from './key-codes.ts';
import type { InputEvent } from './windows-input.ts';

export const INTERRUPT_WINDOW_MS = 1000;

export interface KeyDecider {
  /** Also forgets every held key. */
  configure: (toggle: KeySpec | null, hold: KeySpec | null) => void;
  /** Escape cancels only while a dictation runs. */
  setActive: (active: boolean) => void;
  process: (event: InputEvent) => KeyAction[];
  /** What is owed when input was lost. Forgets every held key. */
  lostEvents: () => KeyAction[];
}

interface Binding {
  role: 'toggle' | 'hold';
  spec: KeySpec;
  /** Tainted, something else happened during it; silenced, it yields nothing more. */
  press?: { downAt: number; tainted: boolean; silenced: boolean };
}

type KeyEvent = Extract<InputEvent, { type: 'key' }>;
type Chord = Extract<KeySpec, { kind: 'chord' }>;

const MODIFIER_VKS = Object.values(MODIFIER_VK);

export function createKeyDecider(): KeyDecider {
  const held = new Set<number>();
  let bindings: Binding[] = [];
  let active = false;

  const isHeld = (modifier: keyof typeof CHORD_VKS) => CHORD_VKS[modifier].some((vk) => held.has(vk));
  const hasExactly = ({ modifiers }: Chord) =>
    CHORD_MODIFIERS.every((modifier) => isHeld(modifier) === modifiers.includes(modifier));

  function onModifier(binding: Binding, event: KeyEvent): KeyAction[] {
    const { spec } = binding;
    if (spec.kind === 'modifier' && MODIFIER_VK[spec.which] === event.vk) {
      if (!event.down) return release(binding);
      const isAmongOthers = MODIFIER_VKS.some((vk) => vk !== event.vk && held.has(vk));
      return binding.press ? [] : press(binding, event.t, isAmongOthers);
    }
    const isChordBroken = spec.kind === 'chord' && !event.down && !spec.modifiers.every(isHeld);
    return isChordBroken ? release(binding) : disturb(binding, event);
  }

  function onKey(binding: Binding, event: KeyEvent): KeyAction[] {
    const { spec } = binding;
    if (spec.kind !== 'chord' || SCAN_BY_MAC_KEY.get(spec.keyCode) !== event.scan)
      return disturb(binding, event);
    if (!event.down) return release(binding);
    if (!hasExactly(spec)) return disturb(binding, event);
    return binding.role === 'toggle' ? ['toggle'] : press(binding, event.t, false);
  }

  function cancel(): KeyAction[] {
    for (const { press } of bindings) if (press) Object.assign(press, { tainted: true, silenced: true });
    return ['cancel'];
  }

  return {
    configure(toggle, hold) {
      bindings = [];
      if (toggle) bindings.push({ role: 'toggle', spec: toggle });
      if (hold) bindings.push({ role: 'hold', spec: hold });
      held.clear();
    },
    setActive(isActive) {
      active = isActive;
    },
    process(event) {
      if (event.type === 'pointer') return bindings.flatMap((binding) => disturb(binding, event));
      const { vk, scan, down } = event;
      const isRepeated = down && held.has(vk);
      if (isRepeated || (vk === VK_LCONTROL && scan === ALTGR_CONTROL_SCAN)) return [];
      if (down) held.add(vk);
      else held.delete(vk);
      if (vk === VK_ESCAPE && down && active) return cancel();
      const decide = MODIFIER_VKS.includes(vk) ? onModifier : onKey;
      return bindings.flatMap((binding) => decide(binding, event));
    },
    lostEvents() {
      const isHolding = bindings.some(({ role, press }) => role === 'hold' && press && !press.silenced);
      for (const binding of bindings) binding.press = undefined;
      held.clear();
      return isHolding ? ['interrupted'] : [];
    },
  };
}

function press(binding: Binding, downAt: number, tainted: boolean): KeyAction[] {
  binding.press = { downAt, tainted, silenced: false };
  return binding.role === 'hold' ? ['holdDown'] : [];
}

function release(binding: Binding): KeyAction[] {
  const { role, press } = binding;
  binding.press = undefined;
  if (!press) return [];
  if (role === 'hold') return press.silenced ? [] : ['holdUp'];
  return press.tainted ? [] : ['toggle'];
}

/** Another input came while the binding may be pressed. */
function disturb({ role, press }: Binding, event: InputEvent): KeyAction[] {
  if (!press) return [];
  press.tainted = true;
  const isPress = event.type === 'pointer' || event.down;
  if (role !== 'hold' || press.silenced || !isPress || event.t - press.downAt >= INTERRUPT_WINDOW_MS)
    return [];
  press.silenced = true;
  return ['interrupted'];
}
