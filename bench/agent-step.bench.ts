/** What a step of a running turn costs the core, from the frame that tells of it to the news for the page. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createConversationRevisions } from '../main/agents/threads/conversation-revisions.ts';
import { startComputer } from '../main/library/computer.fixture.ts';
import type { Benchmark } from './benchmark.ts';

const STEPS = 60;
const SETTLED = 20;
const DIFF = `@@ -1,40 +1,40 @@\n${'-const list = [];\n+const list = read();\n'.repeat(40)}`;

const minute = (count: number) => new Date(Date.UTC(2026, 0, 5, 9, count)).toISOString();

function stepOf(task: number, step: number) {
  const path = `src/part-${task}-${step}.ts`;
  const content = [{ diff: { path, diff: DIFF, added: 40, removed: 40 } }];
  const tool = { toolKind: 'edit', title: `Edited ${path}`, locations: [path], folder: '', content };
  return { id: `step-${task}-${step}`, type: 'tool', status: 'completed', tool };
}

function eventsOf(task: number, running: boolean) {
  const of = { taskId: `task-${task}` };
  const agentTurn = {
    ...of,
    role: 'agent',
    provider: 'codex',
    status: running ? 'running' : 'completed',
    version: 1,
    startedAt: minute(2 * task),
    finishedAt: running ? undefined : minute(2 * task + 1),
    items: running ? [] : Array.from({ length: 8 }, (_, step) => stepOf(task, step)),
  };
  const words = (role: string, text: string) => ({ role, parts: [{ text }] });
  return [
    {
      id: `event-${task}-user`,
      author: 'user_mika',
      timestamp: minute(2 * task),
      content: words('user', `Please look at file ${task} and mend the failing check.`),
      customMetadata: { agentTurn: { ...of, role: 'user', messageId: `message-${task}` } },
    },
    {
      id: `event-${task}-agent`,
      author: 'codex',
      timestamp: minute(2 * task + 1),
      content: words('model', running ? '' : 'The check failed on an empty list. '.repeat(8)),
      customMetadata: { agentTurn },
    },
  ];
}

/** Answers how long its next step takes, in milliseconds. */
async function conversationOf(turns: number) {
  const folder = mkdtempSync(join(tmpdir(), 'noriva-bench-'));
  const conversationId = crypto.randomUUID();
  /** Each read of a conversation also pulls its log, and then the back end tells of the turn that runs. */
  const backEnd: typeof fetch = (input) =>
    String(input).includes(`/sessions/events/${conversationId}`)
      ? Promise.resolve(Response.json({ events: store.latestEvents(conversationId, 1) }))
      : new Promise(() => {});
  const computer = startComputer({ folder, now: Date.now, fetch: backEnd });
  const { library } = computer;
  const store = await computer.store();
  const agent = { provider: 'codex', deviceId: 'device-macbook' };
  const session = { id: conversationId, sessionType: 'chat', title: 'Mend the checks', state: { agent } };
  store.saveRecords('sessions', [{ id: conversationId, value: session }], [], minute(0));
  const events = Array.from({ length: turns }, (_, task) => eventsOf(task, task === turns - 1)).flat();
  store.saveEvents(conversationId, events, minute(0));
  const newsOf = createConversationRevisions();
  let held = 0;
  let version = 1;

  return {
    async step() {
      version += 1;
      const frame = { conversationId, taskId: `task-${turns - 1}`, version, items: [stepOf(turns, version)] };
      const begun = performance.now();
      await library.applyTurnFrame(frame);
      const news = newsOf(await library.getAgentConversation(conversationId), held);
      await library.syncChat(conversationId);
      const time = performance.now() - begun;
      if (!('head' in news) || news.changed.length !== (held ? 1 : 2 * turns)) {
        throw new Error('The step did not arrive.');
      }
      held = news.head.revision ?? 0;
      return time;
    },
    async close() {
      await computer.quit();
      rmSync(folder, { recursive: true });
    },
  };
}

/** The middle of many steps, each compared with one in the other conversation right after it. */
async function stepAfter(turns: number, others: number): Promise<number> {
  const conversations = await Promise.all([conversationOf(turns), conversationOf(others)]);
  const [long, short] = conversations;
  const ratios: number[] = [];
  for (let step = 0; step < STEPS; step += 1) ratios.push((await long.step()) / (await short.step()));
  for (const each of conversations) await each.close();
  const warm = ratios.slice(SETTLED).sort((one, other) => one - other);
  return warm[Math.floor(warm.length / 2)] ?? Number.POSITIVE_INFINITY;
}

export const benchmarks: Benchmark[] = [
  {
    name: 'a step of a running turn after 300 others, against one after 3',
    limit: 3,
    run: () => stepAfter(300, 3),
  },
];
