/** No reader may throw, whatever it is given: one damaged record would take the whole conversation with it. */
import fc from 'fast-check';
import { describe, expect, test } from 'vitest';
import { createTranslator } from '../../catalogs/translator.ts';
import { cpuTimeOf } from '../base/fixtures/cpu-time.fixture.ts';
import { recordOf } from '../base/values/stored-values.ts';
import { approvalsOf, askOf } from './cards/ask-cards.ts';
import { authorizationsOf } from './cards/authorization-card.ts';
import { askAnswersOf } from './cards/typed-answers.ts';
import { MessageCompositionSchema, withoutNul } from './contract/composition-schema.ts';
import { parseRequest } from './events/agent-request.ts';
import { queueTask } from './events/chat-queue-task.ts';
import { withLocalTurns } from './events/local-turns.ts';
import { readEvents } from './events/session-event.ts';
import { askSessionIdsOf, hasNoSpeechAtAll, readSession } from './events/session-record.ts';
import { applyTurnFrame, parseNativeTurnFrame, parseTurnFrame } from './events/turn-frames.ts';
import { endedTurns, keepNewestTurns, requestChanges } from './events/turn-news.ts';
import { conversationAttachments, conversationOutputs } from './files/conversation-files.ts';
import codingAgent from './fixtures/coding-agent.json';
import companionAgent from './fixtures/companion-agent.json';
import productAi from './fixtures/product-ai.json';
import { agentMessageTextOf } from './message/agent-message-header.ts';
import { composedView } from './message/composition.ts';
import { chainOf } from './message/message-chain.ts';
import { buildMessages } from './message-list/message-list.ts';
import { proposalCardOf, proposalOf, proposalRunOf } from './proposals/proposals.ts';
import { itemSteps } from './steps/reply-step.ts';
import { describeStep } from './steps/tool-step.ts';
import { agentOf } from './threads/agent-info.ts';
import { deciderEvents, summarize } from './threads/conversation-row.ts';
import { previewLine } from './threads/preview-line.ts';
import { prLink } from './threads/pull-request.ts';
import { summarizeTovra, tovraEndedTurns, tovraMessages } from './threads/tovra.ts';

const t = createTranslator('ja-JP');

/**
 * Strings that often slip past a check: names found on Object.prototype, a NUL, halves of
 * surrogate pairs, a time with the right shape but no such date, an instant one millisecond beyond
 * what Date can hold, and a UUID in capitals.
 */
const hostileText = fc.constantFrom(
  '',
  ' ',
  '__proto__',
  'toString',
  'constructor',
  '\0',
  '\uD83D',
  '\uDE00 ',
  'agent',
  'user',
  'running',
  'acp:__proto__',
  '9999-99-99T99:99:99Z',
  '+275760-09-13T00:00:00.001Z',
  '0198C5A0-0000-7000-8000-00000000000A',
);
/**
 * The last one, 2 ** 53, is one more than the largest safe integer.
 */
const hostileNumber = fc.constantFrom(-1, 0, 0.5, 1e300, Number.NaN, Number.POSITIVE_INFINITY, 2 ** 53);
/**
 * tie lets arrays and objects hold further values of the same sort, with maxDepth to bound the
 * nesting. Object.fromEntries makes '__proto__' an own key and leaves the prototype alone, so
 * readers do meet an object with that key. Cross-shrinking lets a failing value be reduced to a
 * plain null or the like.
 */
const anything = fc.letrec<{ value: unknown }>((tie) => ({
  value: fc.oneof(
    { maxDepth: 4, withCrossShrink: true },
    fc.constantFrom(null, undefined, true, false),
    hostileText,
    hostileNumber,
    fc.array(tie('value'), { maxLength: 3 }),
    fc.array(fc.tuple(hostileText, tie('value')), { maxLength: 3 }).map(Object.fromEntries),
  ),
})).value;

/** A good value with one place of it, at any depth, taken by something else. */
function damaged<Value>(good: Value): fc.Arbitrary<unknown> {
  // The clone is needed because replaced writes in place and the same good value serves every run;
  // without it, damage would pile up from run to run.
  return fc
    .tuple(fc.array(fc.nat(), { minLength: 1, maxLength: 9 }), anything)
    .map(([path, value]) => replaced(structuredClone(good), path, value));
}

/**
 * Takes one step of the path per level and gives back what should stand at this place. For the
 * session below, [3, 1, 2] goes to state, then askSessionIds, then 2 % 2 = 0, so 'a' is replaced.
 */
function replaced(inside: unknown, [step = 0, ...path]: number[], value: unknown): unknown {
  // A path longer than the value is deep ends here, and the leaf is replaced.
  if (typeof inside !== 'object' || inside === null) return value;
  const keys = Object.keys(inside);
  // Every number picks an existing key by its remainder. The max keeps an empty object from giving
  // % 0, which is NaN; the key is then undefined and the empty object itself is replaced.
  const key = keys[step % Math.max(keys.length, 1)];
  if (key === undefined) return value;
  const place = Object.getOwnPropertyDescriptor(inside, key)?.value;
  // Defines the own property directly, so a key such as '__proto__' can't reach a setter.
  Object.defineProperty(inside, key, {
    value: path.length === 0 ? value : replaced(place, path, value),
    enumerable: true,
  });
  return inside;
}

/**
 * Damage lands just on places that exist, so an optional field that is absent here isn't tried in
 * a wrong form. A field that a reader starts to use belongs here too.
 */
const session = {
  id: 'thread',
  title: 'Dates',
  createTime: '2026-03-02T09:00:00.000Z',
  state: {
    startedAt: 1_772_442_000_000,
    askSessionIds: ['a', 'A'],
    agent: {
      provider: 'codex',
      deviceId: 'mac',
      workspace: { id: 'w', label: 'App' },
      context: { used: 1, size: 2, cost: { amount: 1, currency: 'USD' } },
      prs: { 'https://github.com/a/b/pull/1': { readAt: 1, status: { state: 'open', checks: {} } } },
      background: [{ taskId: 't', label: 'l', startedAt: 'now', state: 'running' }],
    },
  },
};

const proposal = {
  v: 1,
  id: 'p',
  title: 'Launch',
  rev: 0,
  by: 'codex',
  mode: 'plan',
  where: { device_id: 'mac', folder_id: 'f' },
  brief: { task: 'Write', facts: [], done_when: [{ id: 'd1', text: 'Done' }], needs_ok: [], limits: [] },
  source: { sessions: [{ session_id: 's' }] },
};

/**
 * Passes if nothing throws; the results are dropped. readEvents gets the damaged value, and the
 * later readers get what it made of it, as they would in use.
 */
function readConversation(value: unknown): void {
  const events = readEvents(value);
  const messages = buildMessages(events, [], 'codex');
  conversationOutputs(messages);
  conversationAttachments(messages);
  for (const message of messages) if (message.kind === 'agent') itemSteps(message.turn.items);
  for (const event of events) {
    askOf(event);
    approvalsOf(event);
    authorizationsOf(event);
    agentMessageTextOf(event.customMetadata);
    applyTurnFrame(
      event,
      { conversationId: '', taskId: 'task-3', version: 9, offset: 0, appendText: 'a' },
      new Map(),
    );
  }
  // These readers take the whole list, where one bad event could spoil the result for the others.
  askAnswersOf(events);
  chainOf(events, 'noriva');
  tovraMessages(events);
  tovraEndedTurns([], events, 0);
  endedTurns(events, events, 0);
  requestChanges(events, []);
  keepNewestTurns(events, events);
  withLocalTurns(events, [{ id: 'turn-1', user: 'Hi', reply: 'Hi' }], 'claude');
  deciderEvents(events.toReversed());
}

function readRow(value: unknown): void {
  const row = readSession(value);
  // Called before the check for a missing row, so agentOf has to accept undefined as well.
  const agent = agentOf(row);
  if (!row) return;
  summarizeTovra(row, undefined);
  if (agent) summarize(row, agent, [], [], true);
}

/**
 * Four times the default number of runs in fast-check, since one run damages a single place.
 */
const rounds = { numRuns: 400 };

describe('damaged', () => {
  test.each<[string, unknown]>([
    ['agent conversations', codingAgent],
    ['product-AI chats', productAi],
    ['companion conversations', companionAgent],
  ])('%s still read', (_, log) => {
    fc.assert(fc.property(damaged(log), readConversation), rounds);
  });

  test('session rows and proposals still read', () => {
    fc.assert(fc.property(damaged(session), readRow), rounds);
    // Wraps the same proposal in a card, so damage can fall on the card, a group, a row or the
    // proposal inside.
    const card = {
      v: 1,
      groups: [{ session_id: 's', title: 't', started_at: '', rows: [{ inline: proposal }] }],
    };
    // void makes the property return nothing, which counts as a pass, so just a throw can fail it.
    fc.assert(
      fc.property(
        damaged(proposal),
        damaged(card),
        (one, other) => void [proposalOf(one), proposalCardOf(other)],
      ),
      rounds,
    );
  });

  test('anything at all is read or left out', () => {
    // These get arbitrary values and not damaged good ones. JSON.stringify turns NaN and Infinity
    // into null, and gives undefined for undefined, so the frame parsers also meet an input that
    // isn't a string.
    const readers = [
      parseRequest,
      queueTask,
      composedView,
      withoutNul,
      proposalOf,
      proposalRunOf,
      askSessionIdsOf,
      hasNoSpeechAtAll,
      (value: unknown) => MessageCompositionSchema.safeParse(value),
      (value: unknown) => parseTurnFrame(JSON.stringify(value)),
      (value: unknown) => parseNativeTurnFrame(JSON.stringify(value)),
      (value: unknown) => {
        const args = recordOf(value);
        // 'toString' stands for a tool whose name is also an inherited property, which a lookup in
        // a plain object would find.
        const names = ['memory_read', 'todos', 'GMAIL_SEND_EMAIL', 'COMPOSIO_MANAGE_CONNECTIONS', 'toString'];
        for (const name of names) describeStep({ name, args, response: args }, t);
      },
    ];
    fc.assert(
      fc.property(anything, (value) => {
        for (const read of readers) read(value);
      }),
      rounds,
    );
  });
});

test('one damaged event costs no other event its place', () => {
  const good = buildMessages(readEvents(codingAgent), [], 'codex');
  fc.assert(
    fc.property(anything, (value) => {
      // The damaged value comes first, so whatever is carried over from it would reach every good
      // event after it.
      const messages = buildMessages(readEvents([value, ...codingAgent]), [], 'codex');
      // Each good message must still be there with equal content. Extra messages are allowed,
      // because the value in front may happen to read as an event.
      expect(messages).toEqual(expect.arrayContaining(good));
    }),
    rounds,
  );
});

test('a circular composition is refused, and a very deep one too', () => {
  const circular: unknown[] = ['\0'];
  // The list now contains itself, so a walk that doesn't notice this would not end.
  circular.push(circular);
  // Wraps the text in 50,000 arrays, one per step: 'a\0', then ['a\0'], then [['a\0']]. A walk
  // that calls itself for each level can run out of stack.
  const deep = Array.from({ length: 50_000 }).reduce<unknown>((inside) => [inside], 'a\0');
  for (const parts of [circular, [deep]]) {
    // safeParse has to return a refusal; a stack overflow thrown from inside it would fail the
    // test.
    expect(MessageCompositionSchema.safeParse({ v: 1, parts, quotes: [] }).success).toBe(false);
  }
});

test('a megabyte of one character is read at once', () => {
  // Pieces that may open some markup again and again without closing it, along with blanks and
  // half a surrogate pair. A reader that searches the rest of the text at each piece would need
  // hundreds of billions of steps.
  const texts = [' ', '\n', '[', '[[a]', '![a](', '`', '*', '> ', '1', '\uF8F0 ', '\t\uF8F0', '\uD83D'];
  const read = (text: string) => {
    expect(previewLine(text).length).toBeLessThanOrEqual(200);
    composedView({
      parts: [
        { kind: 'text', text },
        { kind: 'mention', sessionId: text },
      ],
      quotes: [],
    });
    describeStep({ name: 'ask_user', args: { question: text, query: text } }, t);
    prLink(`https://github.com/${text}`);
  };
  for (const piece of texts) {
    // The piece lengths of 1, 2, 4 and 5 divide a million evenly, so each text is exactly
    // 1,000,000 units; '![a](' is repeated 200,000 times. The bound is on processor time, so
    // waiting for a busy machine counts less.
    expect(cpuTimeOf(() => read(piece.repeat(1_000_000 / piece.length)))).toBeLessThan(3000);
  }
});
