/*
 * Checks who an "@" word offers and whom a typed name addresses, with plain data and no rendering.
 * The list tests run mentionTargets into mentionLines and compare the line keys joined by blanks,
 * so one string covers order, heads and what is left out. The tests of typed names go through
 * namedTarget and resolveMentions, and the last ones check the edits that put a pill into the
 * text.
 */
import { describe, expect, it } from 'vitest';
import { pillMark } from '../draft/pill-marks.ts';
import type { MentionThread } from '../recipients/mention-setup.ts';
import { choice, session, thread, toNew, toThread } from '../recipients/recipients.fixture.ts';
import { endedWord, pillIdOf, signAt, withPill } from './mention-edits.ts';
import { mentionLines, stepFrom, targetKey } from './mention-lines.ts';
import { defaultTarget, mentionTargets, namedTarget, resolveMentions } from './mention-targets.ts';

const choices = [choice('claude'), choice('codex')];
const kin = (title: string) => thread(title, 'claude', { related: true });
/**
 * Being current, this thread makes codex the composer's own agent wherever ownProvider reads it.
 */
const own = thread('own', 'codex', { related: true, current: true });
/**
 * The offline computer has no sessions, so it is listed for the empty query alone.
 */
const computers = [
  { deviceId: 'desk', name: 'Desk', online: true, sessions: [session('Tide tables')] },
  { deviceId: 'lap', name: 'Lap', online: false, sessions: [] },
];

describe('the "@" list', () => {
  const threads = [kin('Login'), thread('Side notes', 'noriva')];
  // Codex counts as picked already, which is why new:codex is missing from the keys below.
  const linesFor = (query: string, offered = choices) =>
    mentionLines(mentionTargets(query, offered, threads, [toNew('codex')], computers));

  // "IDE" is found inside "Side notes" and "Tide tables" whatever the case, while "laude" finds
  // nothing, as an agent's name matches only from its start.
  it.each([
    [
      '',
      'in-chat thread:Login new new:claude recent thread:Side notes on:desk computer:desk:codex:t1 on:lap offline:lap',
    ],
    ['IDE', 'recent thread:Side notes on:desk computer:desk:codex:t1'],
    ['cl', 'in-chat thread:Login new new:claude'],
    ['laude', ''],
  ])('for %j', (query, keys) => {
    expect(
      linesFor(query)
        .map(({ key }) => key)
        .join(' '),
    ).toBe(keys);
  });

  it('steps over what cannot be picked, and around its ends', () => {
    // With Claude unavailable, three lines can be picked: Login, Side notes and the session on the
    // desk computer.
    const lines = linesFor('', [choice('claude', { unavailable: 'Elsewhere' })]);
    const first = stepFrom(lines, undefined, 1);
    const last = stepFrom(lines, first, -1);
    expect(stepFrom(lines, first, 1)?.key).toBe('thread:Side notes');
    expect(last?.key).toBe('computer:desk:codex:t1');
    expect(stepFrom(lines, last, 1)).toBe(first);
    expect(lines).toContainEqual(expect.objectContaining({ kind: 'note', text: 'Claude: Elsewhere' }));
  });

  // Two related threads of one agent leave no default. "c" fits both agents, so the first
  // available one wins over the related thread, and "tide" fits only a session on a computer,
  // which is never a default.
  it.each<[string, MentionThread[], string | undefined]>([
    ['', [kin('a')], 'new:claude'],
    ['', [own], 'thread:own'],
    ['cl', [thread('stranger', 'claude')], 'new:claude'],
    ['cl', [kin('a')], 'thread:a'],
    ['cl', [kin('a'), kin('b')], undefined],
    ['c', [kin('a')], 'new:claude'],
    ['tide', [], undefined],
  ])('begins at the likeliest row for %j', (query, offered, key) => {
    const { fresh, ongoing } = mentionTargets(query, choices, offered, [], computers);
    const target = defaultTarget(query, fresh, ongoing);
    expect(target && targetKey(target)).toBe(key);
  });
});

describe('a typed name', () => {
  const setup = { choices, threads: [own, thread('Login', 'noriva')] };

  // "codex" means the composer's own thread until that is picked, then a new one; part of a name
  // or a thread's title means nobody.
  it.each([
    ['codex', [], 'thread:own'],
    ['Codex', [toThread('own')], 'new:codex'],
    ['Cod', [], undefined],
    ['Login', [], undefined],
  ])('%j beside %j', (name, picked, key) => {
    const target = namedTarget(name, setup, picked);
    expect(target && targetKey(target)).toBe(key);
  });

  it.each<[string, string[], number, string, string]>([
    ['ask @claude and ＠Codex now', [], 5, 'ask and now', 'new:claude thread:own'],
    ['@claude @claude', [], 5, ' @claude', 'new:claude'],
    ['@Claude wrote, @codex look', ['claude'], 5, '@Claude wrote, look', 'thread:own'],
    ['go @claude @codex', [], 1, 'go @codex', 'new:claude'],
    ['me@claude', [], 5, 'me@claude', ''],
    ['この件は@claude', [], 5, 'この件は@claude', ''],
  ])('is settled at Send: %j', (draft, pasted, max, left, keys) => {
    const { words, added } = resolveMentions(draft, setup, [], new Set(pasted), { max });
    expect([words, added.map(targetKey).join(' ')]).toEqual([left, keys]);
  });

  it('ends only with a blank that was typed', () => {
    // The caret at 9 is just behind the typed blank, and the span found, 2 to 9, takes in that
    // blank.
    const edit = { text: 'a @codex ', caret: 9, by: 'type' } as const;
    expect(endedWord('a @codex', edit)).toEqual({ start: 2, end: 9, name: 'codex' });
    expect(endedWord('a @codex', { ...edit, by: 'history' })).toBeUndefined();
    // Here the same text comes from deleting the "b", so no word was ended by typing.
    expect(endedWord('a @codex b', edit)).toBeUndefined();
  });
});

it('turns the word into a pill, which replaces the former one where a message has one recipient', () => {
  const [a, b] = ['a', 'b'].map((id) => pillMark(pillIdOf(toThread(id))));
  const word = { start: 2, end: 4 };
  // A pill counts as one character in these offsets: two pills with a blank after each put the
  // caret at 4.
  expect(withPill(`${a} @b`, word, toThread('b'), 5)).toEqual({ text: `${a} ${b} `, caret: 4 });
  expect(withPill(`${a} @b go`, word, toThread('b'), 1)).toEqual({ text: ` ${b} go`, caret: 3 });
  expect([signAt('', 0), signAt('請', 1), signAt(`${a}`, 1)]).toEqual(['@', ' @', '@']);
});
