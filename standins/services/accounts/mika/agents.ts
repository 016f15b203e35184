/** Mika's computers, and what Claude, Codex and Tovra do for her. */
import type { StoredRecord } from '../../../../main/base/values/stored-values.ts';
import type { FileDiff, ToolCall } from '../../../../main/conversation/events/turn-item.ts';
import { addAgentThread, toItem } from '../agent-threads.ts';
import { addChat } from '../chats.ts';
import { isoTime } from '../diary.ts';
import type { Library } from '../library.ts';
import { namedId } from '../named-id.ts';
import { MIKAS_RING } from './ring.ts';
import { testTimesPage, testTimesPicture } from './test-times.ts';

/**
 * These constants tie the threads to the computers: a thread names its device and folder with the
 * same values that addComputers lists, so a changed id reaches both sides.
 */
const MACBOOK = 'device-macbook';
const MINI = 'device-mini';
const HALYARD = { id: 'folder-halyard', label: 'halyard' };
const SITE = { id: 'folder-site', label: 'halyard-site' };
/**
 * The name with a comma stands in quotes, so its row still has five fields like the others. The
 * price is for the whole stay: 4 nights at 32 make 128.00, and 11 nights at 36 make 396.00.
 */
const EXPORTED_BOOKINGS = `boat,berth,from,nights,price
Alma,A12,2026-08-03,4,128.00
"Mary, Mary",B07,2026-08-03,1,32.00
Nordstjernen,C01,2026-08-04,11,396.00
`;

/**
 * Fills the library with the computers first and then one conversation after another. Names are
 * the only link between records: namedId turns the same text into the id wherever it is needed, so
 * renaming a thread here means renaming it in each place that spells out its name, such as the
 * hand-off in the main chat.
 */
export function addAgents(library: Library): void {
  addComputers(library);
  const { workday, minutesAgo, now } = library.diary;
  const pullRequest = 'https://github.com/halyard-marine/halyard/pull/412';

  // The diff sits in a template literal, so its backticks, dollar signs and backslashes are
  // escaped to come out as plain code. The address of the pull request is one constant, because it
  // is the key of its status, the output of the command and part of the reply, and these have to
  // agree.
  addAgentThread(library, {
    name: 'csv export',
    title: 'Export bookings as CSV',
    startedAt: workday(2, '10:20'),
    tags: ['Release 2.4'],
    agent: {
      provider: 'claude',
      deviceId: MACBOOK,
      workspace: HALYARD,
      context: { used: 61_000, size: 200_000 },
      prs: {
        [pullRequest]: {
          readAt: now,
          status: {
            state: 'open',
            draft: false,
            merge: 'clean',
            checks: { passed: 14, failed: 0, running: 0 },
            review: 'approved',
          },
        },
      },
    },
    turns: [
      {
        you: 'Harbours need their bookings as a CSV file: boat, berth, nights, price. Fields may hold commas.',
        minutes: 6,
        did: [
          read('src/bookings/list.ts'),
          edit({
            path: 'src/bookings/export.ts',
            new: true,
            added: 34,
            removed: 0,
            diff: `@@ -0,0 +1,8 @@
+const COLUMNS = ['boat', 'berth', 'from', 'nights', 'price'] as const;
+
+/** A field with a comma, a quote or a line break stands in quotes. */
+function field(value: string | number): string {
+  const text = String(value);
+  return /[",\\n]/.test(text) ? \`"\${text.replaceAll('"', '""')}"\` : text;
+}
+`,
          }),
          run('npm test -- bookings', ' Test Files  3 passed (3)\n      Tests  21 passed (21)'),
        ],
        made: [{ path: 'bookings-example.csv', mime: 'text/csv', content: EXPORTED_BOOKINGS }],
        reply: `The export is there: \`src/bookings/export.ts\` writes one line for each booking, and a field with a comma or a quote in it stands in quotes.

I tested it with a boat called *"Mary, Mary"*; the example shows how it comes out. The button above the list is not there yet, since I didn’t know where Elin wants it.`,
      },
      {
        after: 95,
        you: 'Elin says right above the list. Then open a pull request.',
        minutes: 4,
        did: [
          edit({
            path: 'src/bookings/list.tsx',
            added: 6,
            removed: 1,
            diff: `@@ -41,7 +41,12 @@
   return (
     <section>
-      <BookingTable bookings={bookings} />
+      <Toolbar>
+        <Button onClick={() => download(toCsv(bookings))}>Export</Button>
+      </Toolbar>
+      <BookingTable bookings={bookings} />
     </section>
`,
          }),
          run('gh pr create --fill', pullRequest),
        ],
        reply: `Done, with the button above the list: ${pullRequest}`,
      },
    ],
  });

  // Linked in both directions with the main chat: chatSessionId points there, and the chat's
  // hand-off receipt names this thread. The numbers in the story fit together: 541.20 seconds are
  // about nine minutes, and the 148 test files of the output are the 148 databases of the reply.
  addAgentThread(library, {
    name: 'slow tests',
    title: 'Why the tests take nine minutes',
    startedAt: workday(1, '10:18'),
    isUnread: true,
    agent: { provider: 'claude', deviceId: MACBOOK, workspace: HALYARD, chatSessionId: namedId('main chat') },
    turns: [
      {
        you: 'Find out why the tests take nine minutes, and propose what to do about it. Delete no tests.',
        minutes: 11,
        did: [
          run('npm test -- --reporter=verbose', ' Test Files  148 passed (148)\n   Duration  541.20s'),
          read('test/setup.ts'),
          read('test/harbour.ts'),
        ],
        made: [
          { path: 'test-times.html', mime: 'text/html', content: testTimesPage },
          { path: 'test-times.svg', mime: 'image/svg+xml', content: testTimesPicture },
        ],
        reply: `Seven of the nine minutes are the same thing: every test file makes a new database with a whole harbour in it, 148 times.

| What | Saves |
|---|---|
| Make the harbour once and copy it | about 6 min |
| Don’t wait for real time in the payment tests | 40 s |

The page shows where the time goes. I have changed no code yet. Shall I do the first one?`,
      },
    ],
  });

  // Kept in a constant because the thread shows these two steps as done, and the record further
  // down begins with the same two.
  const winterSteps = [read('data/harbours.csv'), run('node scripts/winter.js', '8 harbours, 410 boats')];
  addAgentThread(library, {
    name: 'winter table',
    title: 'Winter prices for each harbour',
    startedAt: minutesAgo(9),
    agent: {
      provider: 'codex',
      deviceId: MACBOOK,
      workspace: HALYARD,
      todoId: namedId('todo winter proposal'),
    },
    turns: [
      {
        you: 'Make a table of all harbours with boats on land: how many, what they pay today, and what they would pay at 36 euros a season. Push it to the branch for Daniel.',
        minutes: 60,
        did: winterSteps,
        reply: 'I have the numbers for all eight harbours.',
        facts: { status: 'running', finishedAt: undefined, request: leaveToPush() },
      },
    ],
  });
  // Holds the whole of the running turn, beyond what the thread shows so far. Of its three items
  // done counts the first two, so the push is the one still open, and the reply has the sentences
  // that belong after it. The ids are built from the thread's name with the turn's number 0, and
  // the first of them has to equal the taskId in leaveToPush. The sum is 410 boats at 36 euros,
  // which makes 14,760.
  library.records.turns.push({
    id: namedId('winter table turn 0'),
    sessionId: namedId('winter table'),
    eventId: namedId('winter table reply 0'),
    reply:
      'I have the numbers for all eight harbours.\n\nThe table is on the branch `winter-prices`. Together they would pay 14,760 euros a season.',
    items: [...winterSteps, run('git push origin winter-prices', 'done')].map(toItem),
    done: winterSteps.length,
    isBegun: true,
    request: leaveToPush(),
  });

  // The failed turn: the reply is empty and the error says why. It ran with Codex on the Mac mini,
  // the computer whose Codex entry in addComputers has a limit with a time for its reset, so the
  // two tell the same story.
  addAgentThread(library, {
    name: 'site pictures',
    title: 'Smaller pictures on the website',
    startedAt: workday(6, '16:45'),
    agent: { provider: 'codex', deviceId: MINI, workspace: SITE, model: 'standard' },
    turns: [
      {
        you: 'The harbour pictures on the start page are four megabytes each. Make them small without anybody noticing.',
        minutes: 3,
        did: [read('src/pages/index.astro'), run('npm run build', 'start page: 16.2 MB')],
        reply: '',
        facts: {
          status: 'failed',
          error: {
            code: 'usage_limit',
            message: 'The usage limit of this plan is reached.',
            retryable: true,
          },
        },
      },
    ],
  });

  // An ordinary chat with an agent in its state: it has no device, no folder and no tool calls, so
  // it goes through addChat and not addAgentThread.
  addChat(library, {
    name: 'tovra',
    title: 'Tovra',
    startedAt: workday(5, '19:30'),
    state: { agent: { provider: 'tovra' } },
    exchanges: [
      {
        you: 'How did I sleep this week?',
        reply:
          'Better than last week: seven hours and ten minutes on average. Wednesday was short, you were up until one.',
      },
      {
        after: 1,
        you: 'That was the release. Remind me to stop at eleven.',
        reply: 'I will tap you at ten to eleven, on workdays.',
      },
    ],
  });
}

function read(path: string): ToolCall {
  return { toolKind: 'read', title: `Read ${path}`, locations: [path], folder: '' };
}

/**
 * The verb follows from the diff: with new set, export.ts gives "Created src/bookings/export.ts",
 * and without it list.tsx gives "Edited src/bookings/list.tsx". The path comes from the diff too,
 * so title and location cannot differ.
 */
function edit(diff: FileDiff): ToolCall {
  const verb = diff.new ? 'Created' : 'Edited';
  return {
    toolKind: 'edit',
    title: `${verb} ${diff.path}`,
    locations: [diff.path],
    folder: '',
    content: [{ diff }],
  };
}

/**
 * The exit code is fixed at 0, so this fits only commands that succeeded; the tail is the output
 * to show for them.
 */
function run(command: string, tail: string): ToolCall {
  return {
    toolKind: 'execute',
    title: `Ran ${command}`,
    folder: '',
    content: [{ terminal: { tail, exitCode: 0 } }],
  };
}

/**
 * Gives a new object with the same values at each call, so the thread and the stored turn hold
 * equal requests without sharing one. The payload and the text behind payloadHash have to stay the
 * same command, which is also the one that the third item of the stored turn runs. The test
 * compares the title word for word.
 */
function leaveToPush() {
  return {
    id: 'request-winter-push',
    conversationId: namedId('winter table'),
    taskId: namedId('winter table turn 0'),
    kind: 'permission' as const,
    title: 'Push the branch winter-prices?',
    payload: 'git push origin winter-prices',
    command: true as const,
    payloadHash: namedId('git push origin winter-prices'),
    options: [
      { id: 'once', label: 'Allow once', kind: 'allow_once' as const },
      { id: 'here', label: 'Allow in this conversation', kind: 'allow_conversation' as const },
      { id: 'no', label: 'Don’t allow', kind: 'deny' as const },
    ],
  };
}

/**
 * Describes each provider once and lets both computers use it; the Mac mini spreads the
 * description and overrides what differs there. The copies are shallow, so lists such as models
 * are shared between the two. The windows of 300 and 10,080 minutes are five hours and seven days,
 * and each resets within its own length: in 95 minutes and in three days.
 */
function addComputers({ records, diary }: Library): void {
  const claude: StoredRecord = {
    available: true,
    planMode: true,
    signedIn: true,
    version: '2.1.8',
    source: 'terminal',
    tools: { mcp: ['GitHub', 'Linear'] },
    models: [
      { id: 'large', label: 'Large', isDefault: true, latest: true, efforts: ['low', 'medium', 'high'] },
      { id: 'quick', label: 'Quick', latest: true },
    ],
    usage: {
      plan: 'Max',
      windows: [
        { minutes: 300, percent: 34, resetsAt: isoTime(diary.now + 95 * 60 * 1000) },
        { minutes: 10_080, percent: 52, resetsAt: isoTime(diary.now + 3 * 24 * 60 * 60 * 1000) },
      ],
    },
  };
  const codex: StoredRecord = {
    available: true,
    signedIn: true,
    version: '0.58.0',
    source: 'terminal',
    models: [
      {
        id: 'standard',
        label: 'Standard',
        isDefault: true,
        latest: true,
        efforts: ['low', 'medium', 'high'],
        defaultEffort: 'medium',
      },
    ],
  };
  // The lists are assigned and not pushed, so they replace whatever the account held there before.
  // HALYARD is spread to mark it as the default folder, which leaves the shared constant as it is
  // for the threads.
  records.computers = [
    {
      deviceId: MACBOOK,
      name: 'Mika’s MacBook Pro',
      platform: 'darwin',
      online: true,
      undoAgents: ['claude', 'codex'],
      workspaces: [{ ...HALYARD, default: true }, SITE],
      providers: { claude, codex },
    },
    {
      deviceId: MINI,
      name: 'Mac mini in the office',
      platform: 'darwin',
      online: false,
      lastSeenAt: isoTime(diary.workday(1, '19:12')),
      workspaces: [SITE],
      providers: {
        claude: { ...claude, available: false, availability: 'signed_out' },
        codex: { ...codex, limit: { resetsAt: isoTime(diary.now + 40 * 60 * 1000) } },
      },
    },
  ];
  // Sessions that the computers know about, kept apart from the account's own sessions. Here
  // lastActive is the diary's instant as it comes, while lastSeenAt above is turned into text by
  // isoTime.
  records.computerSessions = [
    {
      deviceId: MACBOOK,
      provider: 'claude',
      threadId: namedId('thread tide tables'),
      title: 'Read tide tables from the open data set',
      folder: HALYARD.label,
      workspaceId: HALYARD.id,
      lastActive: diary.workday(1, '21:40'),
      busy: false,
    },
    {
      deviceId: MACBOOK,
      provider: 'codex',
      threadId: namedId('thread fonts'),
      title: 'Replace the old fonts',
      folder: SITE.label,
      workspaceId: SITE.id,
      lastActive: diary.workday(3, '12:05'),
      busy: false,
    },
  ];
  records.tovra = { enabled: true, isPaired: true };
  records.openLinks = ['mika-on-every-computer'];
  // A copy, so that setting a field on the account's ring does not change the shared constant.
  records.rings = [{ ...MIKAS_RING }];
}
