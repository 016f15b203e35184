/**
 * A reply that streams while the chat's rows already hold part of it is shown once: the rows keep what they hold, and
 * the running turn shows the rest. Only the rows of that one task are looked at, since this runs with every word.
 */
import type { ReplyStep } from '../../../../main/conversation/steps/reply-step.ts';
import type { TranscriptTurn } from '../../../../main/library/transcript/transcript-turn.ts';
import { type ShownSteer, withSteers } from '../../queue/steers.ts';
import { type PendingChatTurn, taskOf } from '../../state/chat-turns.ts';
import { isByUser } from './feed-rows.ts';
import { isSteer, type Remainder, restAfterRead } from './read-remainder.ts';

export interface Merged {
  /** What each saved row of the reply shows in place of its own. */
  rows: ReadonlyMap<TranscriptTurn, Pick<TranscriptTurn, 'text' | 'steps' | 'reply'>>;
  turn: PendingChatTurn;
}

const NO_REST: Remainder = { text: '', steers: new Map(), trailing: new Set() };

/** The running turn without what the rows of its task hold, and with the messages that are steered into it. */
export function runningAsDrawn(
  live: PendingChatTurn,
  ofTask: readonly TranscriptTurn[],
  steers: readonly ShownSteer[],
): PendingChatTurn {
  const { turn } = mergeRunning(live, ofTask);
  const own = steers.filter(({ into }) => into === taskOf(live));
  if (own.length === 0) return turn;
  const held = ofTask.flatMap(({ steps = [] }) => steps);
  return { ...turn, steps: withSteers(turn.steps ?? [], own, held) };
}

/** With no words and no steered message of its own, the running turn is only the foot of the saved reply above it. */
export function endsSavedReply(
  { text, steps = [] }: PendingChatTurn,
  ofTask: readonly TranscriptTurn[],
): boolean {
  const above = ofTask.at(-1);
  return above !== undefined && !isByUser(above) && !above.workCard && text === '' && !steps.some(isSteer);
}

export function mergeRunning(live: PendingChatTurn, ofTask: readonly TranscriptTurn[]): Merged {
  if (ofTask.length === 0 || live.message === undefined) return { rows: new Map(), turn: live };
  const readReply = ofTask.filter((row) => !isByUser(row));
  const readWords = readReply.filter(({ askOnly, workCard }) => !askOnly && !workCard);
  const last = readWords.at(-1);
  const rest = last ? restAfterRead(live, readWords) : NO_REST;
  // Once a steered message falls in the rest, the rest can't stand in the saved row above that message.
  const isCut = rest.steers.size > 0;

  const read = readReply.map((row) => ({ row, ...rowSteps(row, rest.trailing) }));
  const liveSteps = live.steps ?? [];
  const liveById = new Map(liveSteps.map((step) => [step.id, step]));
  const { lastWork, cardWork, running } = shareOut(
    liveSteps,
    idsOf(read.flatMap(({ kept }) => kept)),
    last && rest,
  );

  const holdsSteer = ({ steps }: TranscriptTurn) =>
    steps?.some((step) => isSteer(step) && !rest.trailing.has(step.id));
  const owner = readWords.findLast(holdsSteer) ?? readWords[0];
  const rows = read.map(({ row, kept }) => {
    const own = kept
      .filter(({ id }) => !running.has(id))
      .map((step) => asStreamed(step, liveById.get(step.id)));
    const steps = row === owner ? [...own, ...lastWork] : own;
    const text = row === last && !isCut ? row.text + rest.text : row.text;
    // An unfinished reply is not rated.
    return [row, { text, steps: steps.length > 0 ? steps : undefined, reply: undefined }] as const;
  });

  const moved = read.flatMap((each) => each.moved).map((step) => liveById.get(step.id) ?? step);
  const movedIds = idsOf(moved);
  const steps = [...moved, ...cardWork.filter(({ id }) => !movedIds.has(id))].map((step) =>
    rest.steers.has(step.id) ? { ...step, replyAt: rest.steers.get(step.id) } : step,
  );
  const text = !last ? live.text : isCut ? rest.text : '';
  const turn = {
    ...live,
    ...cardsNotIn(readReply, live),
    message: undefined,
    replyTo: undefined,
    text,
    steps,
  };
  return { rows: new Map(rows), turn };
}

/** A row gives up its steps from the first steered message that closes it. */
function rowSteps({ steps = [] }: TranscriptTurn, trailing: ReadonlySet<string>) {
  const cut = steps.findIndex(({ id }) => trailing.has(id));
  return cut < 0 ? { kept: steps, moved: [] } : { kept: steps.slice(0, cut), moved: steps.slice(cut) };
}

/** Finished work before the rest's first steered message joins the saved words. What still runs is the running turn's. */
function shareOut(live: readonly ReplyStep[], kept: ReadonlySet<string>, rest: Remainder | undefined) {
  const running = idsOf(live.filter((step) => !isSteer(step) && step.status === 'running'));
  const streamOnly = live.filter(({ id }) => !kept.has(id));
  const firstSteer = rest ? streamOnly.findIndex(({ id }) => rest.steers.has(id)) : 0;
  const head = firstSteer < 0 ? streamOnly : streamOnly.slice(0, firstSteer);
  const above = new Set([...kept, ...idsOf(head)]);
  return {
    running,
    lastWork: head.filter(({ id }) => !running.has(id)),
    cardWork: [
      ...live.filter(({ id }) => running.has(id) && above.has(id)),
      ...streamOnly.slice(head.length),
    ],
  };
}

/** A steered message stays where the saved reply put it. */
function asStreamed(saved: ReplyStep, live: ReplyStep | undefined): ReplyStep {
  if (!live) return saved;
  return live.replyAt === saved.replyAt ? live : { ...live, replyAt: saved.replyAt };
}

function cardsNotIn(
  rows: readonly TranscriptTurn[],
  { approvals, authorizations, artifacts }: PendingChatTurn,
) {
  const without = <Card>(cards: Card[] | undefined, held: Card[], keyOf: (card: Card) => string) =>
    cards?.filter((card) => !held.some((other) => keyOf(other) === keyOf(card)));
  return {
    approvals: without(
      approvals,
      rows.flatMap((row) => row.approvals ?? []),
      ({ eventId, functionCallId }) => `${eventId} ${functionCallId}`,
    ),
    authorizations: without(
      authorizations,
      rows.flatMap((row) => row.authorizations ?? []),
      ({ eventId, app }) => `${eventId} ${app}`,
    ),
    artifacts: without(
      artifacts,
      rows.flatMap((row) => row.artifacts ?? []),
      ({ fileId }) => fileId,
    ),
  };
}

function idsOf(steps: readonly ReplyStep[]): Set<string> {
  return new Set(steps.map(({ id }) => id));
}
