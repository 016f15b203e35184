/** The offer to take notes, of which there is at most one. Every change of it is reported. */
import type { CallApp } from './call-apps.ts';

/** The least time to answer after the pointer has left a question, or after its card has come into sight. */
const RESUMES_MS = 5_000;
/** So long a countdown waits for its card. After that it runs on unseen: a panel that can't load must cost no meeting. */
const COUNTDOWN_WAITS_MS = 15_000;

export interface CallPrompt {
  app: CallApp;
  mode: 'ask' | 'confirm' | 'countdown';
  /** A confirmation doesn't run out. */
  until?: number;
  continuesMeetingId?: string;
}

export function createPromptSlot(report: (prompt: CallPrompt | undefined) => void) {
  let shown: CallPrompt | undefined;
  let leftWhenHeld: number | undefined;
  /** When its time is over however often it is held. */
  let latest: number | undefined;

  function show(prompt: CallPrompt | undefined): void {
    if (!prompt && !shown) return;
    latest = undefined;
    change(prompt);
  }

  function change(prompt: CallPrompt | undefined): void {
    shown = prompt;
    leftWhenHeld = undefined;
    report(prompt);
  }

  return {
    shown: () => shown,
    show,
    hide: () => show(undefined),

    /** The prompt, once its time is over. */
    runOut(now: number): CallPrompt | undefined {
      const until = leftWhenHeld === undefined ? shown?.until : latest;
      return until !== undefined && until <= now ? shown : undefined;
    },

    dropContinuation(): void {
      if (shown?.continuesMeetingId === undefined) return;
      const { continuesMeetingId: _dropped, ...plain } = shown;
      shown = plain;
      report(plain);
    },

    hold(held: boolean, now: number): void {
      if (shown?.until === undefined) return;
      if (held) {
        leftWhenHeld ??= Math.max(0, shown.until - now);
        if (shown.mode === 'countdown') latest ??= now + COUNTDOWN_WAITS_MS + leftWhenHeld;
      } else if (leftWhenHeld !== undefined) {
        const until = now + Math.max(leftWhenHeld, RESUMES_MS);
        change({ ...shown, until: Math.min(until, latest ?? until) });
      }
    },
  };
}
