/*
 * Measures how fast conversations and awkward texts are read, as a ratio to other work on the same
 * machine. The first two benchmarks build the log of a conversation as JSON text, outside the
 * measured time, and turn it into messages. The third gives long runs of repeated pieces to a list
 * of text readers and reports the slowest pair. Both kinds go through `ratio`, which times two
 * jobs in turn and takes the middle result, so a slow machine weighs on both sides.
 */
import { createTranslator } from '../catalogs/translator.ts';
import { normalizeLine } from '../main/base/values/text.ts';
import { readEvents } from '../main/conversation/events/session-event.ts';
import { viewerFor } from '../main/conversation/files/viewers.ts';
import { composedView } from '../main/conversation/message/composition.ts';
import { replyExcerpt } from '../main/conversation/message/message-reference.ts';
import { buildMessages } from '../main/conversation/message-list/message-list.ts';
import { type BriefSource, composeBrief } from '../main/conversation/proposals/hand-off-brief.ts';
import { stepFile } from '../main/conversation/steps/reply-step.ts';
import { describeStep } from '../main/conversation/steps/tool-step.ts';
import { previewLine } from '../main/conversation/threads/preview-line.ts';
import type { Benchmark } from './benchmark.ts';

const t = createTranslator('en-US');
const START = Date.UTC(2026, 0, 5, 9);

/** The log of a conversation with a coding agent, as text: half its events are messages, half are turns. */
function conversationText(events: number): string {
  // Places 0 and 1 are the question and the turn of task 0, places 2 and 3 those of task 1, so
  // 20,000 events are 10,000 tasks.
  return JSON.stringify(
    Array.from({ length: events }, (_, at) => (at % 2 === 0 ? userEvent(at / 2) : agentEvent((at - 1) / 2))),
  );
}

/**
 * A task takes two minutes: its question comes at minute 2 × task and its turn ends one minute
 * later. The log is therefore in order of time, without two events at the same moment.
 */
function minutes(count: number): string {
  return new Date(START + count * 60_000).toISOString();
}

function userEvent(task: number) {
  return {
    id: `event-${task}-user`,
    author: 'user_2abc',
    timestamp: minutes(2 * task),
    updateTime: minutes(2 * task),
    invocationId: `invocation-${task}`,
    content: { role: 'user', parts: [{ text: `Please look at file ${task} and mend the failing check.` }] },
    customMetadata: {
      agentTurn: {
        taskId: `task-${task}`,
        role: 'user',
        messageId: `message-${task}`,
        clientMessageId: `client-${task}`,
        authorKind: 'user',
        to: [],
      },
    },
  };
}

/**
 * Shares its task and invocation ids with the user's event of the same number, which is what ties
 * a turn to its question.
 */
function agentEvent(task: number) {
  const finishedAt = minutes(2 * task + 1);
  return {
    id: `event-${task}-agent`,
    author: 'codex',
    timestamp: finishedAt,
    updateTime: finishedAt,
    invocationId: `invocation-${task}`,
    content: { role: 'model', parts: [{ text: 'The check failed on an empty list. '.repeat(8) }] },
    customMetadata: {
      agentTurn: {
        taskId: `task-${task}`,
        role: 'agent',
        provider: 'codex',
        status: 'completed',
        version: 7,
        startedAt: minutes(2 * task),
        finishedAt,
        items: [toolItem(task, 'read'), toolItem(task, 'edit'), toolItem(task, 'execute')],
      },
    },
  };
}

/**
 * The kind is part of the id because a turn holds three items for the same file, which would
 * otherwise share one.
 */
function toolItem(task: number, toolKind: string) {
  const path = `src/part-${task}.ts`;
  const diff = {
    path,
    diff: `@@ -1,3 +1,3 @@\n-const list = [];\n+const list = read();\n`,
    added: 1,
    removed: 1,
  };
  return {
    id: `${toolKind}-${task}`,
    type: 'tool',
    status: 'completed',
    tool: { toolKind, title: `Edited ${path}`, locations: [path], folder: '', content: [{ diff }] },
  };
}

function read(text: string) {
  // Parsing is included, so the ratio to parsing alone starts at about 1. A limit of 3 leaves
  // roughly two more parsings' time for the events and the messages.
  return buildMessages(readEvents(JSON.parse(text)), [], 'codex');
}

function milliseconds(work: () => unknown): number {
  // Only synchronous work is timed; a promise that `work` returned would not be waited for.
  const begun = performance.now();
  work();
  return performance.now() - begun;
}

/** The middle of several comparisons, each of two runs that follow each other. */
function ratio(ours: () => unknown, other: () => unknown, rounds = 9): number {
  const ratios = Array.from({ length: rounds }, () => milliseconds(ours) / milliseconds(other));
  // With nine rounds this is the fifth smallest, so up to four disturbed pairs at one end cannot
  // decide. Without any rounds the result is infinite and breaks every limit.
  return ratios.sort((one, next) => one - next)[Math.floor(rounds / 2)] ?? Number.POSITIVE_INFINITY;
}

/** Texts on which a careless pattern starts again at every character. */
const WORST_TEXTS = [' ', '\n', '\t\uF8F0', '[', '![a](', '[a](b(c)', '`', '* ', '> ', '1', 'a:', '\uD83D'];
const LENGTH = 50_000;

/**
 * Some readers get the text more than once, so they handle more than 50,000 characters. `PROPOSAL`
 * is declared further down, which works because the function that uses it is called only when the
 * benchmark runs.
 */
const TEXT_READERS: ((text: string) => unknown)[] = [
  previewLine,
  replyExcerpt,
  (text) =>
    composedView({
      parts: [
        { kind: 'text', text },
        { kind: 'mention', sessionId: 's' },
        { kind: 'text', text },
      ],
    }),
  (text) => composeBrief({ ...PROPOSAL, brief: { ...PROPOSAL.brief, task: normalizeLine(text) } }),
  (text) => describeStep({ name: 'memory_save', args: { query: text, title: text } }, t),
  (text) => stepFile('read', `Read ${text}`, [], text),
  (text) => viewerFor(text, text),
];

const PROPOSAL: BriefSource = {
  v: 1,
  by: 'claude',
  mode: 'do',
  brief: { task: '', facts: [], done_when: [], needs_ok: [], limits: [] },
  source: { sessions: [] },
};

/** Of all readers and texts, how long the slowest takes against replacing each character of its text once. */
function slowestReader(): number {
  return Math.max(
    ...WORST_TEXTS.flatMap((piece) => {
      // The pieces are 1, 2, 5 or 8 characters long, which all divide 50,000, so every text has
      // the full length. `repeat` would silently cut a fraction: a piece of 3 would give 49,998.
      const text = piece.repeat(LENGTH / piece.length);
      // The `s` flag lets the dot match line breaks too. Without it nothing would be replaced in
      // the text of line breaks, and the yardstick would be far too short there.
      const replace = () => text.replace(/./gs, '_');
      return TEXT_READERS.map((readText) => ratio(() => readText(text), replace, 5));
    }),
  );
}

export const benchmarks: Benchmark[] = [
  {
    name: 'reading a conversation of 20,000 events into messages, against parsing its text',
    limit: 3,
    run: () => {
      const text = conversationText(20_000);
      return ratio(
        () => read(text),
        () => JSON.parse(text),
      );
    },
  },
  {
    name: 'reading a conversation of 20,000 events, against one of 5,000',
    limit: 6,
    // Four times the events should take about four times as long. Work that grows with the square
    // would come to 16, so a limit of 6 tells the two apart and leaves room for noise.
    run: () => {
      const [long, short] = [conversationText(20_000), conversationText(5_000)];
      return ratio(
        () => read(long),
        () => read(short),
      );
    },
  },
  {
    name: 'reading 50,000 characters that mislead patterns, against replacing each once',
    limit: 25,
    run: slowestReader,
  },
];
