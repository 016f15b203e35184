import { expect, it } from 'vitest';
import { approvalsOf } from '../../../main/conversation/cards/ask-cards.ts';
import { TodoProposalSchema } from '../../../main/conversation/contract/proposal-schemas.ts';
import { parseTurn } from '../../../main/conversation/events/agent-turn.ts';
import { eventText } from '../../../main/conversation/events/session-event.ts';
import { agentOf } from '../../../main/conversation/threads/agent-info.ts';
import { mika } from './mika.ts';

const NOW = Date.parse('2026-10-05T09:00:00Z');
const { records, contents } = mika(NOW);
const events = Object.values(records.events).flat();

it('holds a library that hangs together', () => {
  // Tags stay out of this list, since a tag carries the id of the session or file that it
  // describes.
  const ids = [...records.sessions, ...records.todos, ...records.files, ...events].map(({ id }) => id);
  expect(new Set(ids).size).toBe(ids.length);

  const sessionIds = records.sessions.map(({ id }) => id);
  const named = [
    ...records.todos.flatMap(({ sourceSessionId }) => sourceSessionId ?? []),
    ...records.files.flatMap(({ sessionId }) => sessionId ?? []),
    ...records.tags.filter(({ kind }) => kind === 'session').map(({ id }) => id),
    ...Array.from(JSON.stringify(events).matchAll(/@\[session:([^\]]+)\]/g), ([, id]) => id),
  ];
  // Asks only that each named id is among the sessions; order, repeats and sessions that nobody
  // names do not matter.
  expect(sessionIds).toEqual(expect.arrayContaining(named));

  const summaries = records.sessions.flatMap(({ state }) => state.summaryArtifact?.fileId ?? []);
  expect(summaries.filter((id) => !contents.has(id))).toEqual([]);
  expect(records.sessions.filter(({ updateTime }) => Date.parse(updateTime) > NOW)).toEqual([]);
});

it('holds what the application can read', () => {
  const turns = events.flatMap((event) => parseTurn(event) ?? []);
  const stored = events.filter(({ customMetadata }) => Object(customMetadata?.agentTurn).role === 'agent');
  // A turn that cannot be parsed drops out above through the empty array, so only this comparison
  // of lengths reveals it.
  expect(turns).toHaveLength(stored.length);
  expect(turns.flatMap(({ request }) => request?.title ?? [])).toEqual(['Push the branch winter-prices?']);
  expect(records.sessions.filter((session) => agentOf(session)).length).toBeGreaterThanOrEqual(4);

  const [approval] = events.flatMap(approvalsOf);
  expect(approval?.ask.proposal?.actions).toHaveLength(1);
  const proposals = records.todos.flatMap(({ metadata }) => metadata.proposal ?? []);
  expect(proposals.map((proposal) => TodoProposalSchema.safeParse(proposal).error)).toEqual([undefined]);
  expect(events.filter((event) => !eventText(event.content) && event.author === 'Speaker 1')).toEqual([]);
});
