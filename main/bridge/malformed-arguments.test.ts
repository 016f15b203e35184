import fc from 'fast-check';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { joinBridge, operationAt, type ServiceCall } from './joined-bridge.fixture.ts';
import { IpcInvoke } from './tables/requests.ts';

/** These hand on what they get: their services read it field by field. */
const TAKES_ANYTHING = ['productAnalytics.capture', 'coreUsage.append', 'coreUsage.probe'];

/** A check may look at what is there, and a shortcut's field ends its pause whatever it sends. */
const BEFORE_A_REFUSAL = [
  'core.getStatus',
  'liveMeeting.current',
  'liveMeeting.takesNotes',
  'dictation.pauseShortcuts',
];

/**
 * A failure inside a check, such as a TypeError about reading a property of undefined, matches
 * none of these and so fails the test. 'Invalid URL', without a full stop, is what the platform's
 * URL parser says itself.
 */
const REFUSAL =
  /^(?:Invalid [\w -]{2,30}\.|Invalid URL|Only https links open outside Noriva\.|Choose an option or answer\.)$/;

/**
 * Keys for generated objects: with random names, the checks would seldom find a field to read. The
 * last three are names that plain objects inherit, which a careless lookup would find.
 */
const FIELDS =
  `about accepted action actions add addLine answer answers app args at attach before bounds bytes cardEventId
  collapsedSections command composition contentBounds connectionId content cursor deviceId done due edits eventId eventIds
  expiresAt fileId files generation height id ids includeRemoved instructions intent itemId keepOn kind label limit
  lines list message meetingAudio messageId microphone mime model name note options optionId parentId parts path
  payloadHash personId pinned place priority prompt proposalId provider questions quotes rating recurrence remove
  replyTo requestId rev route screenshot section sessionId shared sidebar sortOrder source sources speakerNo tabs tags
  taskId text theme threadId timezone title todo todoId todos trigger turnId type v view vocabulary width withdraw
  words x y __proto__ constructor toString`.split(/\s+/);

const ID = '0b8f5c1e-7d2a-4c3b-9e6f-1a2b3c4d5e6f';
const WORDS = [
  ID,
  'todo',
  'session',
  'file',
  'person',
  'speaker',
  'name',
  'move',
  'create',
  'text',
  'context',
];
const TIMES = ['2026-03-01', '09:30', '2026-03-01T09:30:00.000Z', 'daily:09:30'];

/**
 * Mixes likely words and times with values that trip simple checks: `JSON.stringify` throws on a
 * bigint, array methods such as `some` skip the holes of a sparse array, and NaN is of type
 * number.
 */
const value = fc.anything({
  key: fc.constantFrom(...FIELDS),
  maxDepth: 3,
  withBigInt: true,
  withDate: true,
  withNullPrototype: true,
  withSparseArray: true,
  withTypedArray: true,
  values: [
    fc.constantFrom<unknown>(...WORDS, ...TIMES, undefined, null, Number.NaN, Number.POSITIVE_INFINITY, -0.5),
    fc.boolean(),
    fc.integer(),
    fc.string(),
  ],
});

const HUGE = ['x', ' ', '😀', '@[todo:'].map((text) => text.repeat(10_000_000 / text.length));

const logged = ['log', 'info', 'warn', 'error'] as const;
beforeEach(() => {
  for (const level of logged) vi.spyOn(console, level);
});
afterEach(() => vi.restoreAllMocks());

async function outcomeOf(send: () => Promise<unknown>, calls: ServiceCall[]): Promise<'taken' | 'refused'> {
  // Emptied in place, because the bridge goes on writing to this same array.
  calls.length = 0;
  const failure = await send().then(
    () => undefined,
    ({ message }: Error) => message,
  );
  if (failure === undefined) return 'taken';
  expect(failure).toMatch(REFUSAL);
  // A refusal has to come before the work: a service called earlier would have acted on arguments
  // that were then turned down.
  expect(calls.filter(([operation]) => !BEFORE_A_REFUSAL.includes(operation))).toEqual([]);
  return 'refused';
}

/** What a page can say something with, by its channel. */
function requestsWithArguments(table: object, path = ''): string[] {
  // An entry with a number in `arguments` is a request, anything else a group to go down into.
  // Requests that declare 0 are left out, as the page's bridge passes none of their arguments on.
  return Object.entries(table).flatMap(([name, entry]) => {
    const channel = path ? `${path}.${name}` : name;
    if (typeof entry.arguments !== 'number') return requestsWithArguments(entry, channel);
    return entry.arguments > 0 ? [channel] : [];
  });
}

const families = Object.entries(IpcInvoke).map(([family, table]) => ({
  family,
  channels: requestsWithArguments(table, family),
}));

/**
 * Shaped answers for handlers that read what a service returns; without them a handler could fail
 * on the answer and not on the arguments.
 */
const answers = {
  'core.getStatus': () => ({ meetingApps: [{ bundleId: 'us.zoom', path: null }] }),
  'library.activityCaptures': () => [],
  'library.search': () => [],
  'library.listSessions': () => [],
  'library.listFiles': () => [],
  'library.listTodos': () => [],
  'people.naming': () => [],
  'agents.listConversations': () => [],
  'library.getApproval': () => ({ status: 'answered' }),
  'library.getAuthorization': () => ({ status: 'connected' }),
  'auth.getState': () => ({ status: 'signed_in' }),
  'auth.onChange': () => () => undefined,
  'chat.send': () => ({ taskId: ID }),
  'chat.retry': () => true,
  'dictation.activity': () => [],
  'dictation.history.search': () => [],
};

test.each(families.filter(({ channels }) => channels.length > 0))(
  '$family refuses what it can’t take, and reaches no service',
  async ({ channels }) => {
    const { bridge, calls } = joinBridge({ answers });
    for (const channel of channels) {
      const operation = operationAt(bridge, channel);
      let refused = 0;
      const send = async (args: readonly unknown[]) => {
        if ((await outcomeOf(() => operation(...args), calls)) === 'refused') refused += 1;
      };
      await fc.assert(fc.asyncProperty(fc.array(value, { maxLength: 5 }), send), { numRuns: 150 });
      for (const text of HUGE) {
        await send([text, [text], { [text]: text, message: text }, text, [text, text]]);
        // `Object.fromEntries` makes even `__proto__` a field of the object itself, so every name
        // in the list carries the huge text.
        await send(Array(5).fill(Object.fromEntries(FIELDS.map((field) => [field, text]))));
      }
      // Without this, a channel that checks nothing would pass, since `outcomeOf` accepts whatever
      // is taken.
      if (!TAKES_ANYTHING.includes(channel)) expect(refused, channel).toBeGreaterThan(0);
    }
    for (const level of logged) expect(console[level]).not.toHaveBeenCalled();
  },
);
