/**
 * While a page's field records a key, the shortcuts that could hold that key are out of the way: the application's
 * own and the dictation's. They come back when the page says so, and also when it can't say so any more.
 */
import { flag } from './checks/values.ts';
import type { Handler, SendingPage } from './handler.ts';

export interface ShortcutPauseDeps {
  general: { pauseShortcuts: (paused: boolean) => void };
  dictationKeys: {
    /** Hands out the release of this pause when it takes one: while nobody can dictate, there is nothing to pause. */
    pauseShortcuts: (paused: boolean, taken?: (release: () => void) => void) => void;
  };
}

type PauseForRecording = Handler<[paused: unknown], void>;

/** The switchboard makes it: whichever of the two families a page asks, both are paused. */
export interface ShortcutPause {
  pauseForRecording: PauseForRecording;
}

export function createShortcutPause({ general, dictationKeys }: ShortcutPauseDeps): PauseForRecording {
  let recording: { page: SendingPage; release?: () => void } | undefined;
  const watched = new WeakSet<SendingPage>();

  function watch(page: SendingPage): void {
    if (watched.has(page)) return;
    watched.add(page);
    const gone = () => {
      if (recording?.page !== page) return;
      recording.release?.();
      recording = undefined;
      general.pauseShortcuts(false);
    };
    page.on('destroyed', gone);
    page.on('did-navigate', gone);
  }

  return ({ sender }, [given]) => {
    const paused = flag(given, 'pause');
    const pause = paused && sender ? { page: sender } : undefined;
    recording = pause;
    if (pause) watch(pause.page);
    general.pauseShortcuts(paused);
    dictationKeys.pauseShortcuts(paused, (release) => {
      if (pause) recording = { ...pause, release };
    });
  };
}
