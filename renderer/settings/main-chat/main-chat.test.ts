/*
 * Tests the choosing of the main chat without drawing a component: who is offered, how threads are
 * grouped and found, what the active thread is called, and how a choice behaves until its answer
 * comes. The earlier tests call plain functions with small rows. The later ones run createPicking
 * on a fake bridge and, where order matters, hold answers back with later(), so that answers, list
 * changes and further choices come in a set order. MainChatNoticeStore is shared between tests, so
 * those that may raise a failure end with an empty show().
 */
import { expect, test } from 'vitest';
import type { AgentAvailability } from '../../../main/agents/computer/agent-availability.ts';
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import { MainChatNoticeStore } from '../../conversation/main-chat/main-chat-notice.ts';
import { type Answers, fakeBridge, later } from '../../kit/page.fixture.ts';
import { agentChoices } from './agent-choices.ts';
import { matchingGroups, pickerGroups } from './picker-groups.ts';
import { createPicking, shownPick } from './picking.ts';
import { activeOf } from './use-active-thread.ts';

const ready: AgentAvailability = { available: true };
/**
 * One agent for each state: ready, missing, paused and not signed in.
 */
const agents = {
  providers: {
    claude: ready,
    codex: { available: false, missing: true as const },
    'acp:zed': { ...ready, paused: true as const },
    'acp:amp': { ...ready, signedIn: false },
  },
};

/**
 * The title repeats the id, so expected lists can be written with ids. Without updatedAt the
 * thread counts as one of unknown time.
 */
function thread(provider: ConversationProvider, sessionId: string, more?: Partial<AgentConversationRow>) {
  return {
    provider,
    sessionId,
    title: sessionId,
    running: false,
    needsYou: 0,
    stopUnconfirmed: false,
    ...more,
  } as const;
}
/**
 * Has messages by default, because a chat without them is listed only while it is the main chat.
 */
function chat(id: string, more?: Partial<LibraryChat>): LibraryChat {
  return { id, title: id, createdAt: '', updatedAt: '2026-01-01T00:00:00Z', hasMessages: true, ...more };
}

test('offers who can answer, and who does already', () => {
  // Writes a ready choice as its name alone and any other with its reason, so one string checks
  // both.
  const namesOf = (...given: Parameters<typeof agentChoices>) =>
    agentChoices(...given).map(({ name, ready, reason }) => (ready ? name : `${name}: ${reason}`));
  expect(namesOf(agents, [], false, undefined)).toEqual([
    'Noriva',
    'Claude Code',
    'Amp: Not set up',
    'Zed: Paused',
  ]);
  // Codex, given as the current one, is listed even though no provider is known.
  expect(namesOf({ providers: null }, [], true, { provider: 'codex' })).toEqual([
    'Noriva',
    'Codex: Not set up',
    'Tovra',
  ]);
});

test('groups the threads by who answers, the newest first, and finds them', () => {
  // 'nothing said' drops out as empty, while 'main' is just as empty but stays as the main chat.
  // 'of a to-do' isn't empty, so it is mayBeMainChat that refuses it.
  const rows = [
    thread('claude', 'old', { updatedAt: '2026-01-01T00:00:00Z' }),
    thread('claude', 'new', { updatedAt: '2026-02-01T00:00:00Z' }),
    thread('claude', 'nothing said', { empty: true }),
    thread('claude', 'of a to-do', { todoId: 'todo' }),
    thread('acp:zed', 'main', { empty: true, main: true }),
    thread('tovra', 'companion'),
  ];
  const groups = pickerGroups(agents, 'main', [chat('plans'), chat('silent', { hasMessages: false })], rows);
  const shown = (found = groups) =>
    found.map(({ name, fresh, threads }) => [name, fresh, ...threads.map(({ title }) => title)]);
  // Zed is paused, so it has no words for a new thread, but its one thread keeps the group. Codex
  // and Amp have neither and are left out.
  expect(shown()).toEqual([
    ['Noriva', 'New Noriva thread', 'plans'],
    ['Claude Code', 'New Claude thread', 'new', 'old'],
    ['Zed', undefined, 'main'],
  ]);
  // The search is trimmed and put in lower case. It finds the words for new threads as well as
  // titles, so Noriva stays without 'plans'.
  expect(shown(matchingGroups(groups, ' NEW '))).toEqual([
    ['Noriva', 'New Noriva thread'],
    ['Claude Code', 'New Claude thread', 'new'],
  ]);
  expect(matchingGroups(groups, 'harbour')).toEqual([]);
});

test.each([
  [undefined, undefined],
  ['main' as const, undefined],
  [
    { kind: 'topic', sessionId: 'plans' },
    { provider: 'noriva', name: 'plans' },
  ],
  [
    { kind: 'agent', sessionId: 'fix' },
    { provider: 'claude', name: 'Main chat' },
  ],
  [{ kind: 'agent', sessionId: 'not listed' }, undefined],
])('the active answer %o shows as %o', (answer, shown) => {
  // 'fix' is passed as the main chat's id, so that thread shows as 'Main chat' while 'plans' keeps
  // its own title.
  expect(activeOf(answer as never, 'fix', [chat('plans')], [thread('claude', 'fix')])).toEqual(shown);
});

const claude = { provider: 'claude', name: 'Claude Code', ready: true } as const;
const noriva = { provider: 'noriva', name: 'Noriva', ready: true } as const;
/**
 * The two ids are what a later undo is made of: back to 'old', provided that 'new' is still the
 * main chat.
 */
const outcome = (changed: boolean) => ({
  ok: true,
  changed,
  previous: { sessionId: 'old' },
  mainChat: { sessionId: 'new' },
});

function picking(answers: Answers) {
  const { api, callsOf } = fakeBridge(answers);
  return { ...createPicking(api), calls: () => callsOf('library.setMainChat').map((ids) => ids.join(' ')) };
}

test('one choice at a time, and it can be taken back', async () => {
  const answer = later<unknown>();
  const { state, pick, follow, undo, calls } = picking({ 'library.setMainChat': () => answer.promise });
  // Not awaited, since its answer is held back until further down.
  const first = pick(noriva, 'old');
  // Returns at once: the first choice began from the same 'old' and has no answer yet, so no
  // second request goes out.
  await pick(claude, 'old');
  expect([shownPick(state.get(), 'old')?.provider, calls()]).toEqual(['noriva', ['new ']]);
  answer.answer(outcome(true));
  await first;
  expect(state.get().undo?.label).toBe('Noriva · new thread');
  // Plays the part of the lists. The held choice began from 'old', so 'new' ends it, while the
  // undo stays.
  follow('new');
  expect(shownPick(state.get(), 'old')).toBeUndefined();
  undo();
  expect(calls().at(-1)).toBe('old new');
});

test.each([
  ['answer', () => outcome(true)],
  ['failure', () => Promise.reject(new Error('Offline'))],
])('a late %s leaves a newer choice alone', async (_, end) => {
  const first = later<void>();
  // The call for 'first' ends when the test says so; any other call stays open for good.
  const { state, pick, follow } = picking({
    'library.setMainChat': (id: string) => (id === 'first' ? first.promise.then(end) : later().promise),
  });
  const thread = (sessionId: string) => ({ chat: { sessionId, title: '' } });
  const done = pick({ ...noriva, ...thread('first') }, 'old');
  // The main chat changes elsewhere, which drops the first choice and lets the second begin before
  // the first is answered.
  follow('elsewhere');
  // Not awaited, because its answer never comes.
  pick({ ...claude, ...thread('second') }, 'elsewhere');
  first.answer();
  await done;
  // Neither `answered` nor `undo` is there: the late end belongs to a choice that is no longer the
  // newest.
  expect(state.get()).toEqual({ pick: { provider: 'claude', from: 'elsewhere' } });
  MainChatNoticeStore.show();
});

// The next choice is free for two reasons. With nothing changed the held choice is cleared; with a
// change that follow() never hears of, it stays but is marked as answered.
test.each([
  ['changed nothing', outcome(false)],
  ['the lists never tell of', outcome(true)],
])('an answer that %s leaves the next choice free', async (_, answer) => {
  const { pick, calls } = picking({ 'library.setMainChat': () => answer });
  await pick(noriva, 'old');
  await pick({ ...noriva, chat: { sessionId: 'other', title: 'Other' } }, 'old');
  expect(calls()).toEqual(['new ', 'other ']);
});

test.each([
  [() => ({ needsFolder: {} }), /shared a folder yet/],
  [() => Promise.reject(new Error('Offline')), 'Couldn’t switch to Claude Code. Try again.'],
])('a thread that could not begin is told of', async (started, words) => {
  const { state, pick } = picking({ 'agents.createConversation': started });
  // Claude and not Noriva, since a new Noriva thread calls no createConversation.
  await pick(claude, 'old');
  expect(state.get()).toEqual({});
  expect(MainChatNoticeStore.get()).toEqual({ kind: 'failed', text: expect.stringMatching(words) });
  MainChatNoticeStore.show();
});
