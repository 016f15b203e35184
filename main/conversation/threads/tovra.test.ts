/*
 * Checks how stored events become messages, ended turns, a conversation's row and the words for a
 * failure. The events come from said, which puts them in one shared turn unless a case overrides
 * invocationId. The turn tests therefore depend on that field, on the times and on which events
 * are already held.
 */
import { describe, expect, test } from 'vitest';
import { createTranslator } from '../../../catalogs/translator.ts';
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { event, minute } from '../events/log.fixture.ts';
import {
  isDesktopConversation,
  summarizeTovra,
  tovraEndedTurns,
  tovraErrorText,
  tovraMessages,
} from './tovra.ts';

const said = (id: string, at: number, text: string, fields: StoredRecord = {}) =>
  event({ id, author: 'tovra', timestamp: minute(at), content: text, invocationId: 'turn', ...fields });

// A code has at most 64 characters and no spaces, so 'no code' and the one of 65 leave the event
// an ordinary reply. An errorMessage alone is enough for a failure.
test.each<[StoredRecord, string[]]>([
  [{ errorCode: 'tovra_no_reply' }, ['failed']],
  [{ errorCode: 'no code' }, ['tovra']],
  [{ errorCode: 'a'.repeat(65) }, ['tovra']],
  [{ errorCode: 'no code', errorMessage: 'Gone' }, ['failed']],
  [{ content: ' ' }, []],
  [{ author: 'user-1' }, ['user']],
  [{ author: 'username' }, ['tovra']],
])('an event with %j is read as %j', (fields, kinds) => {
  expect(tovraMessages([said('a', 0, 'Hi', fields)]).map(({ kind }) => kind)).toEqual(kinds);
});

describe('turns that just ended', () => {
  // Now is minute 10: minutes 8 and 9 count as fresh, minute 4 as old.
  const ended = (held: ReturnType<typeof said>[], ...incoming: ReturnType<typeof said>[]) =>
    tovraEndedTurns(held, incoming, Date.parse(minute(10)));

  test('say everything that was said in them, oldest first', () => {
    // The held 'One' is no news itself, but it belongs to the same turn, so its text is joined in.
    // Sorting by time puts 'Two' before 'Three', which arrived first.
    expect(ended([said('a', 1, 'One')], said('c', 9, 'Three'), said('b', 8, 'Two'))).toEqual([
      { status: 'completed', text: 'One\n\nTwo\n\nThree' },
    ]);
  });

  test('are no news when known or old, and failed when anything in them failed', () => {
    const reply = said('a', 9, 'One');
    expect(ended([reply], reply)).toEqual([]);
    expect(ended([], said('a', 4, 'One'))).toEqual([]);
    // The failure replaces the completed status that the reply had already set for their turn.
    expect(ended([], reply, said('b', 9, '', { errorCode: 'x' }))).toEqual([{ status: 'failed' }]);
    expect(
      ended([], said('a', 9, 'One', { invocationId: '' }), said('b', 9, 'Two', { invocationId: '' })),
    ).toHaveLength(2);
  });
});

test('its row works while a turn is open', () => {
  const session = { id: 's', title: 'Day', state: { agent: { provider: 'tovra', todoId: 't' } } };
  const row = summarizeTovra(session, { startedAt: minute(0) });
  expect(row).toStrictEqual({
    sessionId: 's',
    title: 'Day',
    provider: 'tovra',
    running: true,
    startedAt: minute(0),
    needsYou: 0,
    stopUnconfirmed: false,
    todoId: 't',
  });
  expect(isDesktopConversation(row)).toBe(false);
  expect(summarizeTovra(session, undefined).running).toBe(false);
});

test('a failure is told in the user’s language, or in the words that came with it', () => {
  const en = createTranslator('en-US');
  expect(tovraErrorText(en, 'tovra_unavailable')).toBe(
    "Tovra isn't connected. Connect on your phone: Settings › Noriva AI › Agents › Tovra",
  );
  expect(tovraErrorText(createTranslator('ja-JP'), 'tovra_unavailable')).not.toMatch(/isn't|\{\{/);
  // Codes are compared with a list, so the name of an inherited property matches nothing and the
  // trimmed message is used.
  expect(tovraErrorText(en, 'toString', ' The line is busy. ')).toBe('The line is busy.');
  // One character over the limit of 200, so the general text takes its place.
  expect(tovraErrorText(en, undefined, 'a'.repeat(201))).toBe("Tovra couldn't answer. Try again.");
});
