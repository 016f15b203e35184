/** What a step of a running turn costs the core, from the frame that tells of it to the news for the page. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { serialize } from 'node:v8';
import { createConversationRevisions } from '../main/agents/threads/conversation-revisions.ts';
import { startComputer } from '../main/library/computer.fixture.ts';
import type { Benchmark } from './benchmark.ts';

const STEPS = 60;
const SETTLED = 20;
/** As an agent writes. */
const WORDS = 200;
const WORD_EVERY_MS = 50;
const DIFF = `@@ -1,40 +1,40 @@\n${'-const list = [];\n+const list = read();\n'.repeat(40)}`;

const minute = (count: number) => new Date(Date.UTC(2026, 0, 5, 9, count)).toISOString();

function stepOf(task: number, step: number) {
  const path = `src/part-${task}-${step}.ts`;
  const content = [{ diff: { path, diff: DIFF, added: 40, removed: 40 } }];
  const tool = { toolKind: 'edit', title: `Edited ${path}`, locations: [path], folder: '', content };
  return { id: `step-${task}-${step}`, type: 'tool', status: 'completed', tool };
}

function ownTurn(task: number) {
  const items = Array.from({ length: 8 }, (_, step) => stepOf(task, step));
  return {
    id: `own-${task}`,
    at: minute(task - 1000),
    user: `Look at file ${task}.`,
    reply: 'It is mended.',
    items,
  };
}

function eventsOf(task: number, running: boolean, steps = running ? 0 : 8) {
  const of = { taskId: `task-${task}` };
  const agentTurn = {
    ...of,
    role: 'agent',
    provider: 'codex',
    status: running ? 'running' : 'completed',
    version: 1,
    startedAt: minute(2 * task),
    finishedAt: running ? undefined : minute(2 * task + 1),
    items: Array.from({ length: steps }, (_, step) => stepOf(task, step)),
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

interface Past {
  /** The last of them runs. */
  turns: number;
  /** What that one has done so far. */
  steps?: number;
  /** Had in the agent's own application, of which the back end knows nothing. */
  ownTurns?: number;
}

async function conversationOf({ turns, steps = 0, ownTurns = 0 }: Past) {
  const folder = mkdtempSync(join(tmpdir(), 'noriva-bench-'));
  const conversationId = crypto.randomUUID();
  /** Each read of a conversation also pulls its log, and then the back end tells of the turn that runs. */
  const backEnd: typeof fetch = (input) =>
    String(input).includes(`/sessions/events/${conversationId}`)
      ? Promise.resolve(new Response(answer ?? latest()))
      : new Promise(() => {});
  const latest = () => JSON.stringify({ events: store.latestEvents(conversationId, 1) });
  /** Made beforehand where the work of all processors is counted: it is the back end's. */
  let answer: string | undefined;
  let changed = () => {};
  const computer = startComputer({ folder, now: Date.now, fetch: backEnd, onChange: () => changed() });
  const { library } = computer;
  const store = await computer.store();
  const thread = { provider: 'codex', deviceId: 'device-macbook', threadId: 'thread' } as const;
  const agent = { provider: 'codex', deviceId: 'device-macbook', providerThreadId: 'thread' };
  const session = { id: conversationId, sessionType: 'chat', title: 'Mend the checks', state: { agent } };
  store.saveRecords('sessions', [{ id: conversationId, value: session }], [], minute(0));
  const running = turns - 1;
  const past = Array.from({ length: running }, (_, task) => eventsOf(task, false)).flat();
  store.saveEvents(conversationId, [...past, ...eventsOf(running, true, steps)], minute(0));
  if (ownTurns > 0)
    await library.setThreadTurns(
      thread,
      Array.from({ length: ownTurns }, (_, task) => ownTurn(task)),
    );
  const newsOf = createConversationRevisions();
  let held = 0;
  let version = 1;
  const next = () => {
    version += 1;
    return { conversationId, taskId: `task-${running}`, version };
  };

  return {
    /** Answers how long it takes, in milliseconds. */
    async step() {
      const frame = { ...next(), items: [stepOf(turns, version)] };
      const begun = performance.now();
      await library.applyTurnFrame(frame);
      const news = newsOf(await library.getAgentConversation(conversationId), held);
      await library.syncChat(conversationId);
      const time = performance.now() - begun;
      if (!('head' in news) || news.changed.length !== (held ? 1 : 2 * (turns + ownTurns))) {
        throw new Error('The step did not arrive.');
      }
      held = news.head.revision ?? 0;
      return time;
    },
    /** Answers what one costs the processor, in milliseconds, while a page shows them as they come. */
    async words() {
      let shown = '';
      async function show() {
        const news = newsOf(await library.getAgentConversation(conversationId), held);
        if (!('head' in news)) return;
        serialize(news);
        held = news.head.revision ?? 0;
        const [, reply] = news.changed.at(-1) ?? [];
        if (reply?.kind === 'agent') shown = reply.turn.text;
      }
      await show();
      changed = () => void show();
      answer = latest();
      let said = '';
      const before = process.cpuUsage();
      for (let word = 0; word < WORDS; word++) {
        const appendText = `word ${word} `;
        void library.applyTurnFrame({ ...next(), offset: said.length, appendText });
        said += appendText;
        await pause(WORD_EVERY_MS);
      }
      while (shown.trim() !== said.trim()) await pause(WORD_EVERY_MS);
      const { user, system } = process.cpuUsage(before);
      return (user + system) / 1000 / WORDS;
    },
    async close() {
      await computer.quit();
      rmSync(folder, { recursive: true });
    },
  };
}

/** The middle of many steps, each compared with one in the other conversation right after it. */
async function stepAfter(past: Past, lesser: Past): Promise<number> {
  const conversations = await Promise.all([conversationOf(past), conversationOf(lesser)]);
  const [long, short] = conversations;
  const ratios: number[] = [];
  for (let step = 0; step < STEPS; step += 1) ratios.push((await long.step()) / (await short.step()));
  for (const each of conversations) await each.close();
  const warm = ratios.slice(SETTLED).sort((one, other) => one - other);
  return warm[Math.floor(warm.length / 2)] ?? Number.POSITIVE_INFINITY;
}

async function wordAfter(steps: number): Promise<number> {
  const conversation = await conversationOf({ turns: 1, steps });
  const cost = await conversation.words();
  await conversation.close();
  return cost;
}

export const benchmarks: Benchmark[] = [
  {
    name: 'a step of a running turn after 300 others, against one after 3',
    limit: 3,
    run: () => stepAfter({ turns: 300 }, { turns: 3 }),
  },
  {
    name: "the same after turns had in the agent's own application",
    limit: 3,
    run: () => stepAfter({ turns: 1, ownTurns: 300 }, { turns: 1, ownTurns: 3 }),
  },
  {
    name: 'a word of a turn after 1,000 steps, against one after 10',
    limit: 3,
    // The long one first: the short one would else be measured while the code is still cold.
    run: async () => {
      const late = await wordAfter(1000);
      return late / (await wordAfter(10));
    },
  },
];
