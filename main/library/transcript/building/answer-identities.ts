/** Which rows of a chat are the answer of a queue task, and whether that answer is complete. */
import {
  type AnswerOutcome,
  answerAttemptFailed,
  answerAttemptOutcome,
  answerEventFailed,
  usageStopped,
} from '../../../account/answer-outcomes.ts';
import { isUuid } from '../../../base/identifiers.ts';
import { recordOf, spokenText } from '../../../base/values/stored-values.ts';
import { queueTaskOf, runKeyOf } from '../event-facts.ts';
import type { TranscriptTurn } from '../transcript-turn.ts';
import type { LogLine } from './log-line.ts';

/**
 * The version is the task's id again, so both fields of an answer always hold the same value.
 */
type AnswerIdentity = Pick<TranscriptTurn, 'resultId' | 'resultVersion' | 'resultComplete'>;

/**
 * Works in two passes. All lines are folded first, so the returned function can judge a row by
 * events that came after it, such as a later failure or a second attempt.
 */
export function answerIdentities(lines: readonly LogLine[]): (line: LogLine) => AnswerIdentity | undefined {
  const outcomes = new Map<string, AnswerOutcome>();
  // A failure without a task can't be counted against one, so it is kept by run and spoils each
  // answer of that run.
  const failedRuns = new Set<string>();
  for (const { event } of lines.filter(isPartOfAnswer)) {
    const task = queueTaskOf(event);
    // Each outcome is built on the one before, so the lines must come in log order.
    if (task) outcomes.set(task, answerAttemptOutcome(outcomes.get(task), event));
    else if (answerAttemptFailed(event)) failedRuns.add(runKeyOf(event));
  }

  return ({ event, text, isUser }) => {
    const task = queueTaskOf(event);
    const isAnswer = text !== '' && !isUser && recordOf(event.content).role === 'model';
    // Undefined means that the row is no answer at all; an unfinished answer still gets its ids,
    // with `resultComplete` false.
    if (!isAnswer || !isUuid(task) || usageStopped(event)) return undefined;
    const outcome = outcomes.get(task);
    const resultComplete =
      outcome?.complete === true &&
      outcome.invocationId === (spokenText(event.invocationId) ?? spokenText(event.invocation_id)) &&
      !answerEventFailed(event) &&
      !failedRuns.has(runKeyOf(event));
    return { resultId: task, resultVersion: task, resultComplete };
  };
}

function isPartOfAnswer({ event, isUser, authorizations, approvals }: LogLine): boolean {
  const hasCards = authorizations.length + approvals.length > 0;
  return !isUser && (Array.isArray(recordOf(event.content).parts) || answerEventFailed(event) || hasCards);
}
