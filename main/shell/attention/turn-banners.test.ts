import { expect, test, vi } from 'vitest';
import type { AgentRequest } from '../../conversation/events/agent-request.ts';
import type { Route } from '../windows/window-tabs.ts';
import { createBannerPoster } from './banner-poster.ts';
import { Screen } from './screen.fixture.ts';
import {
  createRequestNotifier,
  createTurnNotifier,
  type TurnEnd,
  turnNotificationCopy,
} from './turn-banners.ts';

type Turn = TurnEnd['turns'][number];

const done: Turn = { status: 'completed', text: 'All **green**.' };
const failed = (code: string): Turn => ({
  status: 'failed',
  text: '',
  error: { code, message: '', retryable: false },
});

test.each<[Turn[], string]>([
  [[done], 'All green.'],
  [[{ ...done, conclusion: 'Merged.' }], 'Merged.'],
  [[{ status: 'completed', text: '' }], 'Codex replied'],
  [[{ status: 'failed' }], "Codex couldn't finish"],
  [[failed('crashed')], "Codex couldn't finish"],
  [[failed('outcome_unknown')], 'Codex needs you'],
  [[done, done], '2 results need a look'],
])('the banner for %j', (turns, body) => {
  expect(turnNotificationCopy({ provider: 'codex', turns })).toEqual({ title: 'Codex', body });
});

function desk() {
  const screen = new Screen();
  const delivered = vi.fn();
  const { post, close } = createBannerPoster({ make: screen.make, delivered });
  const person: { isAway: boolean; wants: boolean; sees?: Route } = { isAway: false, wants: true };
  const open = vi.fn();
  const deps = {
    enabled: () => person.wants,
    idle: () => person.isAway,
    focusedRoute: () => person.sees,
    show: post,
    open,
  };
  return { screen, delivered, close, person, open, deps };
}

test('a reply is announced to somebody who is there and looks elsewhere, until it is read', () => {
  const { screen, close, person, open, deps } = desk();
  const notify = createTurnNotifier(deps);
  const end: TurnEnd = { sessionId: 'a', provider: 'claude', turns: [done] };

  notify({ ...end, turns: [] });
  person.isAway = true;
  notify(end);
  person.isAway = false;
  for (const sees of [
    { section: 'noriva', conversationId: 'a' },
    { section: 'todos', companion: { id: 'a', anchor: 'card' } },
  ] satisfies Route[]) {
    person.sees = sees;
    notify(end);
  }
  person.sees = { section: 'todos', companion: { topic: 'a' } };
  person.wants = false;
  notify(end);
  expect(screen.texts()).toEqual([]);

  person.wants = true;
  notify(end);
  notify({ ...end, sessionId: 'b' });
  notify({ ...end, sessionId: 'b' });
  expect(screen.texts()).toHaveLength(3);
  close('b');
  expect(screen.texts()).toEqual(['Claude: All green.']);
  screen.banners[0]?.click();
  expect([screen.texts(), open.mock.calls]).toEqual([[], [['a']]]);
});

test('a request keeps its one banner until it is settled', () => {
  const { screen, close, person, deps } = desk();
  const notify = createRequestNotifier(deps);
  const request = (id: string): AgentRequest => ({
    id,
    conversationId: 'a',
    kind: 'permission',
    title: 'Run tests',
    payloadHash: '',
    options: [],
  });
  const change = { sessionId: 'a', provider: 'acp:gemini' as const, settled: [] };

  notify({ ...change, raised: [request('1'), request('2')] });
  notify({ ...change, raised: [request('1')] });
  close('a');
  expect(screen.texts()).toEqual(['Gemini: Gemini needs you', 'Gemini: Gemini needs you']);
  person.isAway = true;
  notify({ ...change, raised: [request('3')], settled: ['1', 'unknown'] });
  expect(screen.banners).toHaveLength(1);
});

test('the system says whether it shows banners', () => {
  const { screen, delivered, deps } = desk();
  screen.refuses = true;
  deps.show({ title: 'a', body: 'b' }, () => {});
  screen.refuses = false;
  const takeBack = deps.show({ title: 'a', body: 'b' }, () => {});
  takeBack();
  expect(delivered.mock.calls).toEqual([[false], [true]]);
  expect(screen.texts()).toEqual([]);
});

test('a banner that Windows has moved to its Action Center is still taken back', () => {
  const { screen, close, deps } = desk();
  createTurnNotifier(deps)({ sessionId: 'a', provider: 'claude', turns: [done] });
  screen.banners[0]?.emit('close', { reason: 'timedOut' });
  close('a');
  expect(screen.texts()).toEqual([]);
});
