/**
 * The application's own system-wide shortcuts: one opens it, one starts meeting notes. A key that is in use, here
 * or in another application, is refused, and the shortcut keeps the one it had.
 */
import type { RecordFile } from '../../base/record-file.ts';
import {
  canonicalAccelerator,
  parseAccelerator,
  shortcutFault,
  writeAccelerator,
} from '../../dictation/keys/key-spec.ts';
import { menuAccelerators } from '../menus/menu-accelerators.ts';
import {
  type GeneralState,
  SHORTCUT_IDS,
  type ShortcutId,
  type ShortcutProblem,
  type ShortcutState,
} from '../settings/general-state.ts';
import { defaultAccelerator } from './default-accelerator.ts';
import { createGlobalShortcut, type GlobalShortcutDeps } from './global-shortcut.ts';

export interface AppShortcutsDeps extends Pick<GlobalShortcutDeps, 'register' | 'unregister' | 'schedule'> {
  platform: NodeJS.Platform;
  prefs: RecordFile<string | boolean>;
  actions: Record<ShortcutId, () => void>;
  onChange: () => void;
  /** The name of the dictation key that has these keys. */
  heldElsewhere: (accelerator: string) => string | undefined;
}

export type AppShortcuts = ReturnType<typeof createShortcuts>;

const prefKey = (id: ShortcutId) => `shortcut.${id}`;

export function createShortcuts(deps: AppShortcutsDeps) {
  const { platform, prefs, actions, onChange, heldElsewhere, ...system } = deps;
  const defaultOf = (id: ShortcutId) => canonicalAccelerator(defaultAccelerator(id, platform), platform);
  const create = (id: ShortcutId) =>
    createGlobalShortcut({ ...system, accelerator: keptAccelerator(id), run: actions[id], onChange });

  const shortcuts = { open: create('open'), meeting: create('meeting') };
  const both = Object.values(shortcuts);
  let meetingNotes = false;

  function keptAccelerator(id: ShortcutId): string | null {
    const kept = prefs.get(prefKey(id));
    if (kept === '') return null;
    return (typeof kept === 'string' && canonicalAccelerator(kept, platform)) || defaultOf(id);
  }

  function keep(id: ShortcutId, accelerator: string | null): void {
    if (accelerator === defaultOf(id)) prefs.delete(prefKey(id));
    else prefs.set(prefKey(id), accelerator ?? '');
  }

  /** The keys of a shortcut; none for one that there isn't at the moment, whatever is kept for it. */
  function accelerator(id: ShortcutId): string | null {
    return id === 'meeting' && !meetingNotes ? null : shortcuts[id].accelerator();
  }

  function problemOf(id: ShortcutId, text: string): ShortcutProblem | undefined {
    const chord = parseAccelerator(text, platform);
    if (!chord) throw new Error('Not a key Noriva can use');
    const fault = shortcutFault(chord, platform);
    if (fault) return fault;
    const keys = writeAccelerator(chord);
    const detail = menuAccelerators(platform).get(keys) ?? heldElsewhere(keys);
    if (detail !== undefined) return { kind: 'menu', detail };
    const other = id === 'open' ? 'meeting' : 'open';
    return accelerator(other) === keys ? { kind: 'other-row', row: other } : undefined;
  }

  /** The menu item, or else the shortcut of these, that has a canonical accelerator. */
  function holderOf(keys: string): ShortcutProblem | undefined {
    const detail = menuAccelerators(platform).get(keys);
    if (detail !== undefined) return { kind: 'menu', detail };
    const row = SHORTCUT_IDS.find((id) => accelerator(id) === keys);
    return row && { kind: 'other-row', row };
  }

  function pause(paused: boolean): void {
    for (const shortcut of both) shortcut.suspend(paused);
  }

  const stateOf = (id: ShortcutId): ShortcutState => ({
    accelerator: accelerator(id),
    status: shortcuts[id].status(),
  });

  return {
    start: () => shortcuts.open.sync(true),

    /** Whether there are meeting notes to start. */
    syncMeeting(available: boolean): void {
      if (available === meetingNotes) return;
      meetingNotes = available;
      shortcuts.meeting.sync(available);
      onChange();
    },

    state: (): GeneralState['shortcuts'] => ({
      open: stateOf('open'),
      ...(meetingNotes && { meeting: stateOf('meeting') }),
    }),
    accelerator,
    holderOf,
    status: (id: ShortcutId) => shortcuts[id].status(),

    /** The keys as a page names them, or none for no shortcut. */
    set(id: ShortcutId, text: string | null): { problem?: ShortcutProblem } {
      pause(false);
      const problem = text === null ? undefined : problemOf(id, text);
      if (problem) return { problem };
      const chosen = text === null ? null : canonicalAccelerator(text, platform);
      if (!shortcuts[id].change(chosen)) return { problem: { kind: 'taken' } };
      keep(id, chosen);
      onChange();
      return {};
    },

    pause,

    dispose(): void {
      for (const shortcut of both) shortcut.dispose();
    },
  };
}
