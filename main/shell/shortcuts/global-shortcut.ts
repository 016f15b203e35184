/**
 * One system-wide shortcut. Another application may hold its keys: then it waits for them, and takes them within
 * two minutes of their being let go.
 */
import { type Schedule, type Scheduled, schedule as systemSchedule } from '../../base/schedule.ts';

export const SHORTCUT_RETRY_MS = 120_000;

export interface GlobalShortcutDeps {
  accelerator: string | null;
  /** Answers whether the system gave the keys. */
  register: (accelerator: string, press: () => void) => boolean;
  unregister: (accelerator: string) => void;
  run: () => void;
  onChange?: () => void;
  schedule?: Schedule;
}

export type GlobalShortcut = ReturnType<typeof createGlobalShortcut>;

export function createGlobalShortcut({
  register,
  unregister,
  run,
  onChange = () => {},
  schedule = systemSchedule,
  ...initial
}: GlobalShortcutDeps) {
  let { accelerator } = initial;
  let allowed = false;
  let suspended = false;
  let registered = false;
  let retry: Scheduled | undefined;

  const wanted = () => allowed && accelerator !== null;

  function status(): 'off' | 'on' | 'unavailable' {
    if (!wanted()) return 'off';
    return registered || suspended ? 'on' : 'unavailable';
  }

  /** Runs a step that may change the status, so that whoever follows it hears of each change once. */
  function settle<Result>(step: () => Result): Result {
    const before = status();
    const result = step();
    if (status() !== before) onChange();
    return result;
  }

  function take(): void {
    retry = undefined;
    if (accelerator === null || !allowed || suspended || registered) return;
    registered = register(accelerator, run);
    if (!registered) retry = schedule(() => settle(take), SHORTCUT_RETRY_MS);
  }

  function giveBack(): void {
    retry?.cancel();
    retry = undefined;
    if (registered && accelerator !== null) unregister(accelerator);
    registered = false;
  }

  function release(): void {
    allowed = false;
    giveBack();
  }

  return {
    status,
    accelerator: () => accelerator,

    /** Whether the application wants the shortcut at all. */
    sync(wants: boolean): void {
      settle(() => {
        if (!wants) return release();
        allowed = true;
        if (!retry) take();
      });
    },

    /** Answers no where the new keys are taken: then the old ones hold again. */
    change(next: string | null): boolean {
      if (next === accelerator) return true;
      return settle(() => {
        const previous = accelerator;
        giveBack();
        accelerator = next;
        take();
        if (status() !== 'unavailable') return true;
        giveBack();
        accelerator = previous;
        take();
        return false;
      });
    },

    /** While the person records new keys, pressing the current ones must not run anything. */
    suspend(pause: boolean): void {
      if (pause === suspended) return;
      settle(() => {
        suspended = pause;
        if (pause) giveBack();
        else take();
      });
    },

    dispose: () => settle(release),
  };
}
