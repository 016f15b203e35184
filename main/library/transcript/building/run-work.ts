/** The steps of one run, how long they took, and under which of its replies each is shown. */
import { instantOf, isoTime } from '../../../base/values/instants.ts';
import { filledText, present, recordOf } from '../../../base/values/stored-values.ts';
import { createStepReducer } from '../../../chat/replies/step-reducer.ts';
import { CONFIRMATION_CALL } from '../../../conversation/cards/confirmation-call.ts';
import { partsOf, type SessionEvent } from '../../../conversation/events/session-event.ts';
import { type ReplyStep, steerStepId } from '../../../conversation/steps/reply-step.ts';
import { metadataOf, queueTaskOf, spokenIntoRing, steeredInto } from '../event-facts.ts';
import type { TranscriptTurn } from '../transcript-turn.ts';
import { isReply, type LogLine } from './log-line.ts';

/**
 * Both times cover the whole run, also on a row that shows only some of its steps.
 */
export type RunWork = Pick<TranscriptTurn, 'steps' | 'startedAt' | 'finishedAt'>;

/** The steps of a run, by the line that shows them. */
export function placedWork(run: readonly LogLine[], firstReply: LogLine): Map<LogLine, RunWork> {
  const work = new Map<LogLine, RunWork>();
  const lines = run.filter(({ event }) => !event.partial);
  // In a recording each of some thousand lines is a run.
  if (!lines.some(({ event }) => steeredInto(event) || usesTools(event))) return work;
  const { steps, steers } = stepsOf(lines);
  if (steps.length === 0) return work;

  const span = spanOf(lines);
  // Rows with a work card are passed over here, so steering never moves steps onto one.
  const replies = lines.filter((line) => isReply(line) && !line.card);
  // Steps stay with the current owner until steering words move it, so the calls after a steer
  // follow it to its reply.
  let owner = firstReply;
  let lastCut: LogLine | undefined;
  let replyAt = 0;
  for (const step of steps) {
    const at = steers.get(step.id);
    // Steering words that came before any reply have nothing to cut, so the owner stays as it is.
    const before = at === undefined ? undefined : replies.findLast(({ index }) => index < at);
    // Several steers after the same reply make one cut; the later ones keep the owner and
    // `replyAt` of the first.
    if (at !== undefined && before && before !== lastCut) {
      // Steering words stand before the reply that answered them, or at the end of the one that they came into.
      const after = replies.find(({ index }) => index > at);
      lastCut = before;
      owner = after ?? before;
      // With the reply "Long", a steer and no later reply, the step stands on "Long" at 4, its
      // length. If "Short" follows, the step stands on "Short" at 0.
      replyAt = after ? 0 : before.text.length;
    }
    if (!work.has(owner)) work.set(owner, { steps: [], ...span });
    work.get(owner)?.steps?.push(at === undefined ? step : { ...step, replyAt });
  }
  return work;
}

function usesTools({ content }: SessionEvent): boolean {
  return partsOf(content).some(({ functionCall, functionResponse }) => functionCall || functionResponse);
}

function stepsOf(lines: readonly LogLine[]): { steps: ReplyStep[]; steers: Map<string, number> } {
  const reducer = createStepReducer();
  const steers = new Map<string, number>();
  for (const { event, text, index } of lines) {
    // A steering message without a task id of its own can't be named as a step and is read like
    // any other event.
    const task = steeredInto(event) && queueTaskOf(event);
    if (!task) {
      reducer.take(recordOf(event.content).parts, event.id);
      continue;
    }
    const takenAt = filledText(event.timestamp);
    const at = filledText(recordOf(metadataOf(event).steer).sentAt) ?? takenAt;
    reducer.steer({ taskId: task, text, at, ring: spokenIntoRing(event), takenAt });
    // The first event of a task decides where its step is cut, even if the same task comes again.
    if (!steers.has(steerStepId(task))) steers.set(steerStepId(task), index);
  }
  reducer.close();
  return { steps: reducer.steps(), steers };
}

/** The time that the run waited for the user is taken off its beginning. */
function spanOf(lines: readonly LogLine[]): RunWork {
  let startedAt: string | undefined;
  let finishedAt: string | undefined;
  let askedAt: number | undefined;
  let waited = 0;
  // Only the gap right after a question counts as waiting. Asked at second 1 and answered at 41, a
  // run that began at 0 has waited 40, so it starts at 40.
  for (const { event } of lines) {
    const time = instantOf(event.timestamp);
    if (time !== undefined) {
      // The lower bound of 0 keeps events with times out of order from shortening the wait.
      waited += Math.max(0, time - (askedAt ?? time));
      startedAt ??= event.timestamp;
      finishedAt = event.timestamp;
    }
    // This stands outside the check, so an event without a readable time also ends the wait, and
    // the gap isn't counted.
    askedAt = asksTheUser(event) ? time : undefined;
  }
  return present({ startedAt: workStart(startedAt, waited), finishedAt });
}

function workStart(startedAt: string | undefined, waited: number): string | undefined {
  // Without a wait the stored text is returned untouched; otherwise it is written anew from the
  // shifted time.
  return startedAt && waited > 0 ? isoTime(Date.parse(startedAt) + waited) : startedAt;
}

function asksTheUser({ content }: SessionEvent): boolean {
  return partsOf(content).some(({ functionCall }) => recordOf(functionCall).name === CONFIRMATION_CALL);
}
