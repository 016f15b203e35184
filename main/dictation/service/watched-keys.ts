/**
 * The four keys while an account can dictate: the two that the helper watches and the two shortcuts. All of them are
 * let go while a page records a key, and come back by themselves should the page never say that it is done.
 */
import type { Scheduled } from '../../base/schedule.ts';
import {
  DICTATION_SHORTCUT_IDS,
  type DictationKeys,
  type DictationShortcutId,
} from '../keys/dictation-keys.ts';
import type { DictationServiceDeps } from './service-deps.ts';

const PAUSE_MAX_MS = 60_000;

export function createWatchedKeys(
  { prefs, send, globalShortcut, schedule }: DictationServiceDeps,
  actions: Record<DictationShortcutId, () => void>,
) {
  const shortcutFor = (id: DictationShortcutId) => globalShortcut(prefs.get()[id], actions[id]);
  const shortcuts = { pasteLast: shortcutFor('pasteLast'), copyLast: shortcutFor('copyLast') };
  const both = Object.values(shortcuts);
  let keysSent = false;
  let pausedFor: Scheduled | undefined;

  function start(): void {
    for (const shortcut of both) shortcut.sync(true);
    pushKeys();
  }

  function pushKeys(): void {
    if (pausedFor) return;
    const { toggle, hold } = prefs.get();
    keysSent = send({ type: 'dictationKeys', enabled: true, toggle, hold });
  }

  function clearKeys(): void {
    if (keysSent) send({ type: 'dictationKeys', enabled: false, toggle: null, hold: null });
    keysSent = false;
  }

  /** Gives what ends this pause, and no later one. */
  function pause(): () => void {
    pausedFor?.cancel();
    const timer = schedule(resume, PAUSE_MAX_MS);
    pausedFor = timer;
    for (const shortcut of both) shortcut.suspend(true);
    clearKeys();
    return () => {
      if (pausedFor === timer) resume();
    };
  }

  function resume(): void {
    if (!pausedFor) return;
    pausedFor.cancel();
    pausedFor = undefined;
    for (const shortcut of both) shortcut.suspend(false);
    pushKeys();
  }

  /** Gives both shortcuts their new keys, or neither: answers the one whose keys the system doesn't give. */
  function moveShortcuts(from: DictationKeys, to: DictationKeys): DictationShortcutId | undefined {
    const refused = DICTATION_SHORTCUT_IDS.find((id) => !shortcuts[id].change(to[id]));
    if (refused) for (const id of DICTATION_SHORTCUT_IDS) shortcuts[id].change(from[id]);
    return refused;
  }

  function dispose(): void {
    pausedFor?.cancel();
    pausedFor = undefined;
    for (const shortcut of both) shortcut.dispose();
    clearKeys();
  }

  return {
    start,
    pushKeys,
    /** The helper that held them is gone. */
    forgetSent(): void {
      keysSent = false;
    },
    isPaused: () => pausedFor !== undefined,
    pause,
    resume,
    moveShortcuts,
    dispose,
  };
}
