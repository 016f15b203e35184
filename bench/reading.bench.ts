import type { Account } from '../standins/services/accounts/account.ts';
import { addAgentThread } from '../standins/services/accounts/agent-threads.ts';
import { addChat } from '../standins/services/accounts/chats.ts';
import { createDiary } from '../standins/services/accounts/diary.ts';
import { large } from '../standins/services/accounts/large.ts';
import { addFile } from '../standins/services/accounts/library.ts';
import { mikaHerself } from '../standins/services/accounts/mika.ts';
import { click, has, openingBenchmarks, type Place, press } from './openings.ts';
import { until } from './page-work.ts';

const READS_MS = 2000;
const MINUTE = 60_000;

const PASSAGE = `The ferry leaves **twenty minutes earlier** from Monday, so the tour can't begin at the old pier. I checked the timetable once more, with the prices of last winter.

- Mika has the key until Friday.
- Jonas takes over at the weekend.

\`\`\`ts
export const berths = list.filter((each) => each.free);
\`\`\`

| Berth | Price |
|---|---|
| A 12 | 300 |
| C 4 | 280 |
`;

function accountOfAReader(now: number): Account {
  const account = large(now);
  const library = { ...account, owner: mikaHerself(), diary: createDiary(now) };
  addFile(library, {
    name: 'report.md',
    mimeType: 'text/markdown',
    content: `# Report\n\n${PASSAGE.repeat(500)}`,
    addedAt: now,
  });
  addFile(library, {
    name: 'hours.md',
    mimeType: 'text/markdown',
    content: 'The harbour office opens at nine.',
    addedAt: now,
  });
  addChat(library, {
    name: 'A long chat',
    title: 'A long chat',
    startedAt: now - 1001 * MINUTE,
    exchanges: Array.from({ length: 1000 }, (_, place) => ({
      after: place,
      you: `Question ${place + 1}`,
      reply: `Berth **${place + 1}** is free from Monday.\n\n${PASSAGE}`,
    })),
  });
  for (const [title, turns, steps] of [
    ['A long thread', 100, 20],
    ['Long turns', 3, 1000],
  ] as const)
    addAgentThread(library, {
      name: title,
      title,
      startedAt: now - 600 * MINUTE,
      agent: { provider: 'claude', deviceId: 'another', providerThreadId: title },
      turns: Array.from({ length: turns }, (_, place) => ({
        after: 2 * place,
        minutes: 1,
        you: `Please mend check ${place + 1}.`,
        did: Array.from({ length: steps }, (_, step) => ({
          toolKind: 'execute',
          title: `Ran check ${step} of the tables`,
          content: [{ terminal: { tail: 'All tides are in order.\n'.repeat(20) } }],
        })),
        reply: `The check failed on an empty list. It reads the list first now.\n\n${PASSAGE}`,
      })),
    });
  return account;
}

/** What is long to read, and what is opened from there. */
const PLACES: Record<string, Place> = {
  'a long report': {
    before: async (window) => {
      await click('nav button', 'Files')(window);
      await until(window, has('[role="option"]', 'hours.md'));
      await click('[role="option"]', 'hours.md')(window);
      await until(window, has('main', 'The harbour office opens at nine.'));
      await window.waitForTimeout(READS_MS);
    },
    open: click('[role="option"]', 'report.md'),
    isDrawn: has('main', 'twenty minutes earlier'),
  },
  'Dictation, from a long report': {
    open: click('nav button', 'Dictation'),
    isDrawn: has('main h2', 'Dictation'),
  },
  'a thread of 100 turns': {
    open: click('[data-thread]', 'A long thread'),
    isDrawn: has('main', 'Please mend check 100.'),
  },
  'a chat of 1,000 questions': {
    open: click('[data-thread]', 'A long chat'),
    isDrawn: has('main', 'Question 1000'),
  },
  'turns of 1,000 steps': {
    open: click('[data-thread]', 'Long turns'),
    isDrawn: has('main', 'Please mend check 3.'),
  },
  'the steps of one': {
    open: click('main button[aria-expanded]', 'Worked'),
    isDrawn: has('main', 'Ran check 999'),
  },
  'the search over them': { open: press('Meta+k'), isDrawn: has('[role="combobox"]') },
  'what lay under it': { open: press('Escape'), isDrawn: `!${has('[role="combobox"]')}` },
  'their tab, as the one beside it closes': {
    before: async (window) => {
      await press('Meta+t')(window);
      await until(window, `!${has('main', 'Please mend check 3.')}`);
    },
    open: press('Meta+w'),
    isDrawn: has('main', 'Please mend check 3.'),
  },
};

export const benchmarks = openingBenchmarks(PLACES, accountOfAReader);
