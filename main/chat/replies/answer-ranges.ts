/**
 * Which stretches of a reply's text answer which task, and whether each answer is complete. A long reply has
 * hundreds of them and thousands of chunks, so they are judged anew only when an event could change the judgement.
 */
import { type AnswerOutcome, answerAttemptOutcome } from '../../account/answer-outcomes.ts';
import type { SessionEvent } from '../../conversation/events/session-event.ts';
import type { AnswerRange } from '../chat-turn.ts';

/** The text of one response of one attempt to answer a task. */
export interface Stretch {
  start: number;
  end: number;
  resultId: string;
  invocationId?: string;
  responseIndex: number;
  failed: boolean;
}

export interface AnswerRanges {
  /** Takes in what an event says of the answer to a task. */
  fold: (resultId: string, event: SessionEvent) => void;
  /** A response went wrong: in this attempt or, when none is named, in whichever. */
  failResponse: (responseIndex: number, invocationId?: string) => void;
  /** Something failed and nobody knows what for: no answer counts as complete any more. */
  distrust: () => void;
  /** Adds a stretch to a text that was so long before, the separator not counted. */
  add: (stretch: Stretch, lengthBefore: number) => void;
  /** The text's last stretch was replaced by a longer or shorter one. */
  moveEnd: (from: number, to: number) => void;
  /** Those that follow each other and are judged alike as one. */
  shown: () => AnswerRange[];
}

type HeldStretch = Stretch & {
  /** Nothing but a separator lies between it and the stretch before, which is of the same attempt. */
  consecutive: boolean;
};

export function createAnswerRanges(): AnswerRanges {
  const stretches: HeldStretch[] = [];
  const answerOutcomes = new Map<string, AnswerOutcome>();
  let answerUnverified = false;
  /**
   * The answer's ranges; none while they have to be made anew. They are replaced and never changed, since updates hold
   * them.
   */
  let merged: AnswerRange[] | undefined = [];

  function isComplete({ resultId, invocationId, failed }: Stretch): boolean {
    const outcome = answerOutcomes.get(resultId);
    return (
      !failed && !answerUnverified && outcome?.complete === true && outcome.invocationId === invocationId
    );
  }

  function merge(ranges: AnswerRange[], stretch: HeldStretch): AnswerRange[] {
    const { start, end, resultId, consecutive } = stretch;
    const complete = isComplete(stretch);
    const last = ranges.at(-1);
    if (consecutive && last?.resultId === resultId && last.complete === complete) endLast(ranges, end);
    else ranges.push({ start, end, resultId, complete });
    return ranges;
  }

  function extend(last: Stretch, end: number): void {
    last.end = end;
    if (merged) endLast(merged, end);
  }

  return {
    fold(resultId, event) {
      const before = answerOutcomes.get(resultId);
      const after = answerAttemptOutcome(before, event);
      answerOutcomes.set(resultId, after);
      if (before?.complete || after.complete) merged = undefined;
    },
    failResponse(responseIndex, invocationId) {
      for (const stretch of stretches) {
        const isOfAttempt = !invocationId || stretch.invocationId === invocationId;
        if (stretch.responseIndex === responseIndex && isOfAttempt) stretch.failed = true;
      }
      merged = undefined;
    },
    distrust() {
      answerUnverified = true;
      merged = undefined;
    },
    add(stretch, lengthBefore) {
      const last = stretches.at(-1);
      const consecutive =
        last?.resultId === stretch.resultId &&
        last.invocationId === stretch.invocationId &&
        last.end === lengthBefore;
      if (consecutive && last.responseIndex === stretch.responseIndex) return extend(last, stretch.end);
      const added = { ...stretch, consecutive };
      stretches.push(added);
      if (merged) merge(merged, added);
    },
    moveEnd(from, to) {
      const last = stretches.at(-1);
      if (last?.end === from) extend(last, to);
    },
    shown() {
      merged ??= stretches.reduce(merge, []);
      return merged.slice();
    },
  };
}

function endLast(ranges: AnswerRange[], end: number): void {
  const last = ranges.pop();
  if (last) ranges.push({ start: last.start, end, resultId: last.resultId, complete: last.complete });
}
