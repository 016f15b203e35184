import { composedView } from '../main/conversation/composition.ts';
import { plainText } from '../main/conversation/preview-line.ts';
import { buildMessages } from '../main/conversation/message-list.ts';
import { readEvents } from '../main/conversation/session-event.ts';
import type { Benchmark } from './benchmark.ts';

const START = Date.UTC(2026, 0, 5, 9);

/** The log of a conversation with a coding agent, as text: half its events are messages, half are turns. */
function conversationText(events: number): string {
  return JSON.stringify(
    Array.from({ length: events }, (_, at) => (at % 2 === 0 ? userEvent(at / 2) : agentEvent((at - 1) / 2))),
  );
}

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

function toolItem(task: number, toolKind: string) {
  const path = `src/part-${task}.ts`;
  const diff = { path, diff: `@@ -1,3 +1,3 @@\n-const list = [];\n+const list = read();\n`, added: 1, removed: 1 };
  return {
    id: `${toolKind}-${task}`,
    type: 'tool',
    status: 'completed',
    tool: { toolKind, title: `Edited ${path}`, locations: [path], folder: '', content: [{ diff }] },
  };
}

function read(text: string) {
  return buildMessages(readEvents(JSON.parse(text)), [], 'codex');
}

/** The least of several runs: what else the machine does can only add to a time. */
function fastest(work: () => unknown, rounds = 7): number {
  let best = Number.POSITIVE_INFINITY;
  for (let round = 0; round < rounds; round++) {
    const start = performance.now();
    work();
    best = Math.min(best, performance.now() - start);
  }
  return best;
}

export const benchmarks: Benchmark[] = [
  {
    name: 'a conversation of 20,000 events read into messages, to parsing its text',
    limit: 3,
    run: () => {
      const text = conversationText(20_000);
      return fastest(() => read(text)) / fastest(() => JSON.parse(text));
    },
  },
];
export const dbg = { conversationText, read, fastest };
