/**
 * A run is a message of the user with all that the product AI said and did about it. What it produced lies spread
 * over its events and is shown once, on the row that ends it.
 */
import { present, recordOf, unlessEmpty } from '../../../base/values/stored-values.ts';
import { artifactsOf } from '../../../chat/replies/artifacts.ts';
import { type ReplyRating, replyRatingOf } from '../../../conversation/events/reply-rating.ts';
import { partsOf, type SessionEvent } from '../../../conversation/events/session-event.ts';
import { actionReceipts } from '../action-receipts.ts';
import { agentPlansOf } from '../agent-plan.ts';
import { queueTaskOf, runKeyOf, steeredInto } from '../event-facts.ts';
import { handoffsOf } from '../handoff.ts';
import { memoryReceipts } from '../memory-receipts.ts';
import { placesOf } from '../place-search.ts';
import { type TranscriptTurn, transcriptContentOf } from '../transcript-turn.ts';
import { isReply, type LogLine } from './log-line.ts';
import { placedWork, type RunWork } from './run-work.ts';

type RunOutput = Pick<
  TranscriptTurn,
  'handoffs' | 'remembered' | 'receipts' | 'places' | 'plans' | 'artifacts'
>;

export interface Run {
  key: string;
  lines: LogLine[];
  taskId: string | undefined;
  rating: ReplyRating | undefined;
  isStopped: boolean;
  lastReply: LogLine | undefined;
  /** The line that shows the output. */
  owner: LogLine | undefined;
  output: RunOutput;
  work: Map<LogLine, RunWork> | undefined;
}

/** Reads each as the caller goes on. */
export function* runsOf(lines: readonly LogLine[], isChat: boolean): Iterable<Run> {
  const grouped = new Map<string, LogLine[]>();
  for (const line of lines) {
    const key = runKeyOf(line.event);
    const run = grouped.get(key);
    if (run) run.push(line);
    else grouped.set(key, [line]);
  }
  for (const [key, run] of grouped) yield runOf(key, run, isChat);
}

function runOf(key: string, lines: LogLine[], isChat: boolean): Run {
  const output = outputOf(
    lines.map(({ event }) => event),
    isChat,
  );
  // A run that was stopped before it said anything still needs a row to say so.
  const stop = isChat ? lines.find(({ event, isUser }) => event.interrupted && !isUser) : undefined;
  const firstReply = lines.find(isReply) ?? stop;
  const lastReply = lines.findLast(isReply) ?? stop;
  let taskId: string | undefined;
  let rating: ReplyRating | undefined;
  for (const { event, isUser } of lines) {
    if (!steeredInto(event)) taskId = queueTaskOf(event) ?? taskId;
    if (!isUser) rating = replyRatingOf(event.customMetadata) ?? rating;
  }
  return {
    key,
    lines,
    taskId,
    rating,
    isStopped: stop !== undefined,
    lastReply,
    owner: lastReply ?? lines.findLast((line) => isOutput(line, output, isChat)),
    output,
    work: firstReply && placedWork(lines, firstReply),
  };
}

function outputOf(events: readonly SessionEvent[], isChat: boolean): RunOutput {
  const files = isChat ? events.flatMap(artifactsOf) : [];
  return present({
    handoffs: unlessEmpty(events.flatMap(handoffsOf)),
    remembered: unlessEmpty(memoryReceipts(events)),
    receipts: unlessEmpty(actionReceipts(events)),
    places: unlessEmpty(events.flatMap(placesOf)),
    plans: unlessEmpty(events.flatMap(agentPlansOf)),
    // A file that was made again keeps its place and shows its newest version.
    artifacts: unlessEmpty([...new Map(files.map((file) => [file.fileId, file])).values()]),
  });
}

/** Whether the event itself brought something to show. */
function isOutput(line: LogLine, { remembered = [] }: RunOutput, isChat: boolean): boolean {
  const { event, isUser, card, text, ask, authorizations, approvals } = line;
  if (isUser || event.errorCode || card) return false;
  const answered = partsOf(event.content).map(({ functionResponse }) => recordOf(functionResponse).id);
  return transcriptContentOf({
    text,
    ask,
    authorizations,
    approvals,
    ...outputOf([event], isChat),
    remembered: remembered.filter(({ id }) => answered.includes(id)),
  }).hasContent;
}
