import type { Scheduled } from '../../../base/schedule.ts';
import type { HelperContext } from '../helper-context.ts';

interface QuestionTimes {
  shownMs: number;
  /** The least time to answer after the pointer has left it. */
  resumesMs: number;
}

export interface TimedQuestion<Subject> {
  subject: () => Subject | undefined;
  /** Takes the place of the one before it; without a subject there is no question any more. */
  ask: (subject: Subject | undefined) => void;
  /** Time stands still while the pointer is on it. */
  hold: () => void;
  release: () => void;
}

/** A question on the panel that answers itself when nobody does. */
export function createTimedQuestion<Subject>(
  { elapsed, schedule, redraw }: HelperContext,
  { shownMs, resumesMs }: QuestionTimes,
  ranOut: (subject: Subject) => void,
): TimedQuestion<Subject> {
  let subject: Subject | undefined;
  let running: { timer: Scheduled; until: number } | undefined;
  let leftWhenHeld = 0;

  function run(milliseconds: number): void {
    const asked = subject;
    if (asked === undefined) return;
    running = { timer: schedule(() => ranOut(asked), milliseconds), until: elapsed() + milliseconds };
  }

  function hold(): void {
    if (!running) return;
    running.timer.cancel();
    leftWhenHeld = running.until - elapsed();
    running = undefined;
  }

  return {
    subject: () => subject,
    ask(next) {
      hold();
      subject = next;
      run(shownMs);
      redraw();
    },
    hold,
    release() {
      if (!running) run(Math.max(leftWhenHeld, resumesMs));
    },
  };
}
