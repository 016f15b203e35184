/*
 * Runs the undo offer through a table of agents, turns and computers' answers, each row giving the
 * totals expected, or undefined for no offer. The turn asked about is built from the same edits
 * throughout; what differs is who made them, what came after and which agents the computer names.
 */
import { expect, test } from 'vitest';
import type { AgentTurn } from '../../../main/conversation/events/agent-turn.ts';
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import { anEdit, aTurn } from '../turn/turn.fixture.ts';
import { type UndoOffer, undoOffer } from './changed-files.ts';

const asked = aTurn({ items: [anEdit('a', 2), anEdit('b')] });
/**
 * Edits a path that the first turn edited too. Two such turns count as one file with 5 + 5 = 10
 * added.
 */
const later = (fields: Partial<AgentTurn>) => aTurn({ taskId: 'later', items: [anEdit('a', 5)], ...fields });
const turn = { files: 2, added: 2, removed: 1 };

// In the last row two of the four later turns count: one has no items and so no files, and one is
// undone.
test.for<[string, ConversationProvider, AgentTurn[], string[] | undefined, UndoOffer | undefined]>([
  ['Claude, on a computer that says nothing', 'claude', [asked], undefined, { turn }],
  ['Claude, where the computer leaves it out', 'claude', [asked], ['acp:own'], undefined],
  ['Codex, whatever the computer says', 'codex', [{ ...asked, checkpointed: 1 }], ['codex'], undefined],
  ['another agent that kept nothing', 'acp:own', [asked], ['acp:own'], undefined],
  [
    'another agent, by what it kept',
    'acp:own',
    [{ ...asked, checkpointed: 3 }],
    ['acp:own'],
    { turn: { ...turn, files: 3 } },
  ],
  ['a turn that is undone', 'claude', [{ ...asked, undone: { files: 2 } }], undefined, undefined],
  ['while another waits', 'claude', [asked, later({ status: 'queued' })], undefined, undefined],
  [
    'after a stop that nobody confirmed',
    'claude',
    [asked, later({ status: 'stopped', stopConfirmed: false })],
    undefined,
    undefined,
  ],
  [
    'with the later turns whose changes stand',
    'claude',
    [asked, later({}), later({ status: 'stopped' }), later({ items: [] }), later({ undone: { files: 1 } })],
    undefined,
    { turn, later: { messages: 2, files: 1, added: 10, removed: 2 } },
  ],
])('the offer to undo: %s', ([, provider, turns, undoAgents, offer]) => {
  // An undefined `undoAgents` takes the default, which names Claude alone.
  expect(undoOffer(provider, turns, 'task', undoAgents)).toEqual(offer);
});
