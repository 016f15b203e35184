/**
 * From a session's stored events to the rows that pages draw: the transcript of a recording, or the feed of a chat
 * with the product AI. An event gives one row or none. Whatever doesn't read is left out; no log is ever refused.
 */
import { filledText, present, unlessEmpty } from '../../base/values/stored-values.ts';
import { askAnswersOf } from '../../conversation/cards/typed-answers.ts';
import type { SessionEvent } from '../../conversation/events/session-event.ts';
import { answerIdentities } from './building/answer-identities.ts';
import { type LogLine, logLine } from './building/log-line.ts';
import { type Run, runsOf } from './building/runs.ts';
import { chatMessageOf, lineOf, recordingPosition, spokenIntoRing, steeredInto } from './event-facts.ts';
import { refusalFromStored } from './refusal.ts';
import { type TranscriptTurn, transcriptContentOf } from './transcript-turn.ts';
import { runKey, type WorkCard } from './work-card.ts';

/** A few milliseconds' work. */
const LINES_AT_A_TIME = 1000;

/**
 * The rows of a log. With the account's `userId` they name their events and carry that account's speaker corrections.
 */
export function transcriptTurns(
  events: readonly SessionEvent[],
  userId?: string,
  isChat = false,
): TranscriptTurn[] {
  const steps = transcriptSteps(events, userId, isChat);
  let step = steps.next();
  while (!step.done) step = steps.next();
  return step.value;
}

/** The same in a few steps, for whoever lets others work while a long log is read. */
export function* transcriptSteps(
  events: readonly SessionEvent[],
  userId?: string,
  isChat = false,
): Generator<undefined, TranscriptTurn[]> {
  const lines: LogLine[] = [];
  for (const event of isChat ? withAskAnswers(events) : events) {
    if (lines.push(logLine(event, lines.length, isChat)) % LINES_AT_A_TIME === 0) yield;
  }
  const answerOf = isChat ? answerIdentities(lines) : undefined;
  const cardsOf = waitingCards(lines);
  const workRowOf = workCardRows(lines);

  function rowOf(line: LogLine, run: Run): TranscriptTurn | undefined {
    const { event, text, card, isUser } = line;
    if (steeredInto(event)) return undefined;
    const refusal = isChat ? refusalFromStored(event) : undefined;
    if (refusal) return { text: '', refusal };
    const parts = Object.assign(cardsOf(line), line === run.owner ? run.output : undefined);
    const endsRun = line === run.lastReply && !isUser;
    const stopped = endsRun && run.isStopped;
    if (!text && !stopped) {
      const row = { text: line.ask?.prompt ?? '', ...parts };
      return transcriptContentOf(row).hasContent ? Object.assign(row, chatMessageOf(event)) : undefined;
    }
    if (card && text) return workRowOf(line, card);
    const isRatable = isChat && endsRun && text !== '';
    return {
      text,
      fromRing: spokenIntoRing(event) || undefined,
      stopped: stopped || undefined,
      reply: isRatable ? present({ taskId: run.taskId ?? run.key, rating: run.rating }) : undefined,
      ...recordingPosition(event),
      ...answerOf?.(line),
      ...(userId === undefined ? undefined : lineOf(event, userId)),
      ...run.work?.get(line),
      ...parts,
      ...(isChat ? chatMessageOf(event) : undefined),
    };
  }

  const rows = new Array<TranscriptTurn | undefined>(lines.length);
  yield;
  let read = 0;
  for (const run of runsOf(lines, isChat)) {
    for (const line of run.lines) {
      if (++read % LINES_AT_A_TIME === 0) yield;
      const row = rowOf(line, run);
      if (!row) continue;
      row.author = filledText(line.event.author);
      row.timestamp = filledText(line.event.timestamp);
      if (isChat) row.taskId = run.taskId;
      rows[line.index] = present(row);
    }
  }
  return rows.filter((row) => row !== undefined);
}

/** The log with what the user typed into question cards as lines of their own. */
function withAskAnswers(events: readonly SessionEvent[]): readonly SessionEvent[] {
  const answers = askAnswersOf(events);
  if (answers.length === 0) return events;
  return events.flatMap((event, index) => [
    ...answers
      .filter(({ before }) => before === index)
      .map(({ id, text }) => ({
        id,
        author: 'user',
        invocationId: event.invocationId,
        timestamp: event.timestamp,
        content: { role: 'user', parts: [{ text }] },
      })),
    event,
  ]);
}

type WaitingCards = Pick<TranscriptTurn, 'ask' | 'askOnly' | 'authorizations' | 'approvals'>;

/** An application that was asked for twice is asked for in the later place only. */
function waitingCards(lines: readonly LogLine[]): (line: LogLine) => WaitingCards {
  const lastAskedIn = new Map<string, string>();
  for (const { event, authorizations } of lines) {
    for (const { app } of authorizations) lastAskedIn.set(app, event.id);
  }
  return ({ event, text, ask, authorizations, approvals }) =>
    present<WaitingCards>({
      ask,
      askOnly: (ask && text === '') || undefined,
      authorizations: unlessEmpty(authorizations.filter(({ app }) => lastAskedIn.get(app) === event.id)),
      approvals: unlessEmpty(approvals),
    });
}

/** All cards of one piece of work are one row: where the first stood, saying what the latest says. */
function workCardRows(
  lines: readonly LogLine[],
): (line: LogLine, card: WorkCard) => TranscriptTurn | undefined {
  const groups = new Map<string | undefined, { first: LogLine; text: string; card: WorkCard }>();
  for (const line of lines) {
    const { text, card } = line;
    const key = card && text && runKey(card);
    if (key) groups.set(key, { first: groups.get(key)?.first ?? line, text, card });
  }
  return (line, card) => {
    if (card.kind === 'proposal' && !card.proposal) return undefined;
    const latest = groups.get(runKey(card)) ?? { first: line, text: line.text, card };
    if (latest.first !== line) return undefined;
    return { text: latest.text, workCard: { ...latest.card, eventId: card.eventId, at: card.at } };
  };
}
