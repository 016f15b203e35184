/** The offer to take notes, of which there is at most one. Every change of it is reported. */
import type { CallApp } from './call-apps.ts';

/** The least time to answer after the pointer has left a question. */
const ASK_RESUMES_MS = 5_000;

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

  function show(prompt: CallPrompt | undefined): void {
    if (!prompt && !shown) return;
    shown = prompt;
    leftWhenHeld = undefined;
    report(prompt);
  }

  return {
    shown: () => shown,
    show,
    hide: () => show(undefined),

    /** The prompt, once its time is over. */
    runOut: (now: number) =>
      leftWhenHeld === undefined && shown?.until !== undefined && shown.until <= now ? shown : undefined,

    dropContinuation(): void {
      if (shown?.continuesMeetingId === undefined) return;
      const { continuesMeetingId: _dropped, ...plain } = shown;
      shown = plain;
      report(plain);
    },

    hold(held: boolean, now: number): void {
      if (shown?.mode !== 'ask' || shown.until === undefined) return;
      if (held) leftWhenHeld ??= Math.max(0, shown.until - now);
      else if (leftWhenHeld !== undefined) {
        show({ ...shown, until: now + Math.max(leftWhenHeld, ASK_RESUMES_MS) });
      }
    },
  };
}
