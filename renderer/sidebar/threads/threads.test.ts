/*
 * Feeds records through the fixture and checks what the sidebar derives from them: trees, groups,
 * reused entries, cut lists, signals and the threads on screen. Expected values are mostly ids or
 * counts, so a thread that is lost, listed twice or out of order shows up as a plain difference.
 * Tests about identity use `toBe`, because there the object itself matters.
 */
import { expect, test } from 'vitest';
import { cutTrees, foldedTopics } from './list-cuts.ts';
import { shownThreads } from './on-screen.ts';
import { signalOf } from './signals.ts';
import type { ThreadSources } from './thread-entries.ts';
import { rowsOfTree, threadTrees } from './thread-trees.ts';
import { chat, conversation, entriesOf, type ListedThreads, session, treeOf } from './threads.fixture.ts';

/**
 * With one argument the thread hangs directly under the top of its tree. Deeper ones name both:
 * `under('a', 'r')` is a child of a in the tree of r.
 */
const under = (parent: string, root = parent) => ({ parent, root });
const turn = { taskId: 'task', startedAt: '' };
/**
 * Both of these wait for the user, but only FAILED counts as failing, so mixing them tells
 * `needing` and `failing` apart.
 */
const ASKS = { turn: { ...turn, status: 'running', needsYou: true } } as const;
const FAILED = { turn: { ...turn, status: 'failed', error: { retryable: true } } } as const;

// Each expected string is one tree, its root first. In the case of parents in a circle, a and b
// name each other, so only c is reached from r. All three then stand directly under r by start
// time, 3, 2, 1, which gives 'r b c a'. Among the places, 'placed' began at 1 but has place 5, so
// it stands between the starts 9 and 3. The session z looks for its spawner x on its own computer
// 'away', finds none there and stays a root.
test.each<[string, ListedThreads, string[]]>([
  ['nothing', {}, []],
  ['a parent that isn’t listed', { topics: [chat('a', 1, { parent: 'gone' })] }, ['a']],
  [
    'depth first, the newest first',
    {
      topics: [chat('r'), chat('a', 1, under('r')), chat('b', 2, under('r')), chat('c', 3, under('a', 'r'))],
    },
    ['r b a c'],
  ],
  [
    'a detached thread takes its own along',
    { topics: [chat('r'), chat('a', 1, { ...under('r'), detached: true }), chat('b', 2, under('a', 'r'))] },
    ['a b', 'r'],
  ],
  [
    'the main chat, then pins, then places among start times',
    {
      topics: [chat('new', 9), chat('placed', 1), chat('pinned', 2, { pinned: true }), chat('old', 3)],
      conversations: [conversation('main', 0, { main: true, ...under('new') })],
      order: { sections: [], rows: { placed: { place: 5 } } },
    },
    ['main', 'pinned', 'new', 'placed', 'old'],
  ],
  ['the same start', { topics: [chat('a'), chat('b')] }, ['b', 'a']],
  [
    'parents in a circle',
    {
      topics: [
        chat('r'),
        chat('a', 1, under('b', 'r')),
        chat('b', 3, under('a', 'r')),
        chat('c', 2, under('r')),
      ],
    },
    ['r b c a'],
  ],
  ['roots in a circle', { topics: [chat('a', 2, { root: 'b' }), chat('b', 1, { root: 'a' })] }, ['a', 'b']],
  [
    'a session that is continued is listed once, and what it spawned joins its tree',
    {
      topics: [chat('r', 5)],
      conversations: [conversation('a', 1, { providerThreadId: 'x', ...under('r') })],
      computerSessions: [session('x'), session('y', { parentThreadId: 'x' })],
    },
    ['r a computer:desk:claude:y'],
  ],
  [
    'a stored root holds over a spawner',
    {
      topics: [chat('r', 5)],
      conversations: [conversation('a', 1, { providerThreadId: 'y', parentThreadId: 'x', ...under('r') })],
      computerSessions: [session('x')],
    },
    ['r a', 'computer:desk:claude:x'],
  ],
  [
    'sessions that spawned each other, or on another computer',
    {
      computerSessions: [
        session('x', { parentThreadId: 'y' }),
        session('y', { parentThreadId: 'x' }),
        session('z', { parentThreadId: 'x', deviceId: 'away' }),
      ],
    },
    ['computer:desk:claude:y', 'computer:desk:claude:x', 'computer:away:claude:z'],
  ],
])('trees: %s', (_, sources, trees) => {
  const ids = threadTrees(entriesOf(sources)).map((tree) => rowsOfTree(tree).map(({ id }) => id));
  expect(ids.map((row) => row.join(' '))).toEqual(trees);
});

test('a pin holds over a section, a deleted section falls back, and the main chat is in no group', () => {
  // The places are 0, 1 and 2, and larger ones come first, so 'new' stands before 'old'. The
  // section 'empty' holds no tree and gets no heading.
  const sections = ['old', 'empty', 'new'].map((id, place) => ({ id, name: id, place }));
  const rows = {
    a: { section: 'old' },
    b: { section: 'old' },
    c: { section: 'gone' },
    d: { section: 'new' },
  };
  const topics = [chat('a', 0, { pinned: true }), chat('b'), chat('c'), chat('d')];
  const { groups } = treeOf(entriesOf({ main: chat('main'), topics, order: { sections, rows } }), sections);
  expect(groups.map(({ key, trees }) => `${key} ${trees.map(({ root }) => root.id)}`)).toEqual([
    'pinned a',
    'section:new d',
    'section:old b',
    'threads c',
  ]);
});

test('an entry stays the same until something about it changes', () => {
  // The same records go into every call below, since entries are remembered by record object.
  // Fresh ones from `chat` would give new entries even with equal fields.
  const topics = [chat('a', 0, { unread: true }), chat('b', 0, { unread: true })];
  const [a, b] = entriesOf({ topics });
  // Only b's `unread` turns false, so b is made again while a keeps its entry.
  const opened = entriesOf({ topics, onScreen: (id) => id === 'b' });
  expect(opened[0]).toBe(a);
  expect([b?.unread, opened[1]?.unread]).toEqual([true, false]);

  // A moved entry is reused only while its row is this very object. The `rows` around it may be
  // new each time, as they are in the two calls below.
  const row = { place: 5 };
  const [first, moved] = entriesOf({ topics, order: { sections: [], rows: { b: row } } });
  expect(first).toBe(a);
  expect(moved?.place).toBe(5);
  const [other, still] = entriesOf({ topics, order: { sections: [], rows: { a: { place: 6 }, b: row } } });
  expect(other?.place).toBe(6);
  expect(still).toBe(moved);
});

// Trees t20 and t28 are unread, and t28 also asks. While hidden, t28 counts under `needsYou` and
// not again under `unread`. Opening t3 changes nothing, as it is among the first ten. Opening kid,
// which hangs under t25, stretches the list to 26 trees: t20 is then shown, and t28 is among the
// four still hidden.
test.each([
  [[], { shown: 10, hidden: 20, needsYou: 1, unread: 1 }],
  [['t3'], { shown: 10, hidden: 20, needsYou: 1, unread: 1 }],
  [['t12', 'kid'], { shown: 26, hidden: 4, needsYou: 1, unread: 0 }],
])('thirty trees are cut around %j', (open, expected) => {
  const states = new Map([
    [20, { unread: true }],
    [28, { unread: true, ...ASKS }],
  ]);
  const topics = Array.from({ length: 30 }, (_, place) => chat(`t${place}`, 100 - place, states.get(place)));
  // The kid joins the tree of t25, so there are still thirty trees.
  const cut = cutTrees(threadTrees(entriesOf({ topics: [...topics, chat('kid', 0, under('t25'))] })), open);
  expect({ ...cut, shown: cut.shown.length }).toEqual(expected);
});

// Five topics show by default, and all seven pins when there are more pins than that. An open
// topic further down is added at the end, and an open id that isn't listed adds nothing.
test.each([
  [0, undefined, '01234'],
  [7, undefined, '0123456'],
  [0, '8', '012348'],
  [0, 'new', '01234'],
])('a flat list with %i pins and %s open', (pins, open, shown) => {
  const topics = Array.from({ length: 10 }, (_, id) => chat(`${id}`, 0, id < pins ? { pinned: true } : {}));
  // Every id is a single digit, so the expected string can be split into ids.
  expect(foldedTopics(entriesOf({ topics }), open).map(({ id }) => id)).toEqual([...shown]);
});

const failedAgent = conversation('a', 0, { needsYou: 1, outcome: 'failed' });
const inBackground = (deviceId: string) => [conversation('a', 0, { inBackground: true, deviceId })];

// One chat that merely asks makes `failing` false for all three. With nothing waiting it is false
// too, although `every` holds for an empty list. Background work counts as going on when its
// computer isn't in the list, but not when that computer is known to be offline.
test.each<[Partial<ThreadSources>, object]>([
  [
    { conversations: [failedAgent], topics: [chat('b', 0, FAILED)] },
    { needing: 2, failing: true },
  ],
  [
    { conversations: [failedAgent], topics: [chat('b', 0, FAILED), chat('c', 0, ASKS)] },
    { needing: 3, failing: false },
  ],
  [{ conversations: inBackground('away') }, { working: false }],
  [{ conversations: inBackground('unknown') }, { working: true }],
  [{ computerSessions: [session('x', { busy: true })] }, { working: true, needing: 0, failing: false }],
])('signals %#', (sources, signal) => {
  // `toMatchObject` checks just the fields that a case names.
  expect(signalOf(entriesOf(sources), [{ deviceId: 'away', name: 'Away', online: false }])).toMatchObject(
    signal,
  );
});

test.each([
  [{ section: 'noriva' }, ['main']],
  [{ section: 'noriva', topic: 'main', pane: 'p' }, ['main', 'p']],
  [{ section: 'noriva', detailOnScreen: true }, []],
  [{ section: 'noriva', conversationId: 'a' }, ['a']],
  [{ section: 'todos', topic: 't', pane: 'p' }, ['p']],
] as const)('on screen: %j', (screen, open) => {
  expect(shownThreads(screen, 'main').open).toEqual(open);
});
