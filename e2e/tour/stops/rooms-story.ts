/** An afternoon on which Mika's threads talk to each other, told into her account while the application runs. */
import type { StoredRecord } from '../../../main/base/values/stored-values.ts';
import { NORIVA_AUTHOR } from '../../../main/conversation/events/session-event.ts';
import type { ToolCall } from '../../../main/conversation/events/turn-item.ts';
import { addAgentThread } from '../../../standins/services/accounts/agent-threads.ts';
import { createDiary, isoTime } from '../../../standins/services/accounts/diary.ts';
import { addSession, eventAt, type Library } from '../../../standins/services/accounts/library.ts';
import { mikaHerself } from '../../../standins/services/accounts/mika.ts';
import { namedId } from '../../../standins/services/accounts/named-id.ts';
import { words } from '../../../standins/services/back-end/sessions/events.ts';
import type { Services } from '../../../standins/services/services.ts';

export const ROOM = 'Getting 2.4 out';
export const FORWARD = 'The queue for Marguerite';
export const FOLLOWER = 'Watch the export’s pull request';

const [CLAUDE, CODEX, SITE] = [namedId('csv export'), namedId('winter table'), namedId('site pictures')];

export function tellStory({ accountOf }: Services): void {
  const owner = mikaHerself();
  const records = accountOf(owner.id);
  if (records.sessions.some(({ title }) => title === ROOM)) return;
  // An application that connects only now hears of no change, and pulls up to the account's last one.
  const now = Math.max(Date.now(), Date.parse(records.changedAt) + 1);
  records.changedAt = isoTime(now);
  const library = { owner, records, contents: new Map(), diary: createDiary(now) };
  addRoom(library);
  addForward(library);
  addFollower(library);
}

type Line = [minutesAgo: number, author: string, text: string, facts?: StoredRecord];

export function addLines(library: Library, title: string, lines: Line[]): string {
  const { diary, records } = library;
  const story = { name: title, title, startedAt: diary.minutesAgo(30) };
  const { id } = addSession(library, story, diary.now, { sessionType: 'chat' });
  records.events[id] = lines.map(([ago, author, text, customMetadata], place) =>
    eventAt(`${title} ${place}`, diary.minutesAgo(ago), {
      author,
      content: words(text, author === NORIVA_AUTHOR ? 'model' : 'user'),
      customMetadata,
    }),
  );
  return id;
}

function addRoom(library: Library): void {
  const { owner, diary, records } = library;
  const ago = (minutes: number) => isoTime(diary.minutesAgo(minutes));
  const messageId = namedId('anything in the way', 7);
  const source = namedId(ROOM);
  const to = [CLAUDE, CODEX, SITE].map((sessionId) => ({ sessionId }));
  const answer = {
    agentTurn: {
      authorKind: 'thread',
      author: { sessionId: CLAUDE, provider: 'claude' },
      messageId: namedId('nothing in the way', 7),
      to: [{ sessionId: source }, { sessionId: CODEX }],
    },
    replyTo: { messageId, author: 'user' },
    readBy: { noriva: ago(8), [CODEX]: ago(7) },
  };
  addLines(library, ROOM, [
    [
      12,
      owner.id,
      'Is anything of yours in the way of Tuesday’s release?',
      {
        agentTurn: { authorKind: 'user', source, messageId, to },
        readBy: { [CLAUDE]: ago(11), [CODEX]: ago(10) },
      },
    ],
    [
      9,
      owner.id,
      'Nothing from me: the export is on staging. It reads `winter_price`, so **keep that name**.',
      answer,
    ],
  ]);
  records.chains = [
    ...records.chains,
    { id: namedId('talk of prices'), label: 'Winter prices', sessionIds: [source, CODEX], isPaused: true },
    { id: namedId('talk of export'), label: 'Export', sessionIds: [source, CLAUDE], isPaused: false },
  ];
}

function addForward(library: Library): void {
  const line = (by: unknown, text: string, edited?: true) => ({
    eventId: text,
    messageId: text,
    by,
    text,
    edited,
  });
  const forwarded = {
    sessionId: namedId('about marguerite'),
    title: 'What Marguerite said about the queue',
    omitted: 5,
    messages: [
      line('user', 'How long does she wait for an answer?', true),
      line('noriva', '**Two hours** for a weekend, two days in July.'),
      line({ conversationId: CLAUDE }, 'That can be a setting.'),
    ],
  };
  const parts = [
    { kind: 'text', text: 'Does this change ' },
    { kind: 'context', type: 'todo', id: namedId('todo winter proposal'), title: 'The winter proposal' },
    { kind: 'text', text: '?' },
  ];
  addLines(library, FORWARD, [
    [
      6,
      library.owner.id,
      'Does this change the proposal?',
      { forwarded, composition: { v: 1, parts, quotes: [] } },
    ],
    [
      5,
      NORIVA_AUTHOR,
      'No. Ingrid has no waiting list in winter.',
      { queueTaskId: namedId('no waiting list') },
    ],
  ]);
}

function addFollower(library: Library): void {
  const { diary, records } = library;
  const pull = { pr: 412, url: 'https://github.com/halyard-marine/halyard/pull/412' };
  const wakes = [
    { origin: 'follow', follow: { ...pull, kind: 'checks', failed: 1 } },
    { origin: 'background', background: { label: 'npm test', status: 'completed' } },
    { origin: 'follow', follow: { ...pull, kind: 'review', author: 'tomas', state: 'approved' } },
  ];
  const replies = [
    'One test expects the old header. I have changed it.',
    'All 214 tests pass.',
    'It can be merged.',
  ];
  const diff = "@@ -8 +8 @@\n-expect(header).toBe('boat,berth');\n+expect(header).toBe('boat,berth,from');\n";
  const edit: ToolCall = {
    toolKind: 'edit',
    title: 'Edited test/export.test.ts',
    folder: '',
    content: [{ diff: { path: 'test/export.test.ts', added: 1, removed: 1, diff } }],
  };
  addAgentThread(library, {
    name: FOLLOWER,
    title: FOLLOWER,
    startedAt: diary.minutesAgo(20),
    agent: {
      provider: 'codex',
      deviceId: 'device-macbook',
      workspace: { id: 'folder-halyard', label: 'halyard' },
    },
    turns: replies.map((reply, place) => ({
      after: place * 9,
      minutes: 2,
      you: 'News',
      did: place === 0 ? [edit] : [],
      reply,
    })),
  });
  const id = namedId(FOLLOWER);
  records.events[id] = (records.events[id] ?? []).map((event, place) => {
    const wake = wakes[place / 2];
    if (!wake) return event;
    const task = { taskId: namedId(`${FOLLOWER} turn ${place / 2}`), role: 'user', ...wake };
    return { ...event, customMetadata: { agentTurn: task } };
  });
}
