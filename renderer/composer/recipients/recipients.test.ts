import { afterEach, describe, expect, it } from 'vitest';
import { PROPOSALS } from '../../../main/account/feature-flags.ts';
import type { AgentsView } from '../../../main/agents/computer/agents-status.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import { CLOSED } from '../../kit/status/experiments.ts';
import { connectedAgents } from '../../kit/threads/connected-agents.ts';
import { attemptFor, holdsAttempt } from '../sending/send-attempts.ts';
import { connectedAgentChoices, mentionChoices } from './agent-choices.ts';
import { computerGroups, ownFirst } from './candidates.ts';
import { recipientKey } from './recipient.ts';
import {
  clearRecipients,
  forgetRecipients,
  readRecipients,
  restoreRecipient,
  storeRecipients,
  writeRecipients,
} from './recipient-store.ts';
import { session, thread, toThread } from './recipients.fixture.ts';
import { isNoteToSelf, mentioned, nameOfRecipient } from './sent-recipients.ts';
import { whoIsAmong } from './who-is.ts';

afterEach(forgetRecipients);

function row(sessionId: string, more?: Partial<AgentConversationRow>): AgentConversationRow {
  return {
    sessionId,
    provider: 'claude',
    title: sessionId,
    running: false,
    needsYou: 0,
    stopUnconfirmed: false,
    ...more,
  };
}

describe('the recipients of a draft', () => {
  const listed = () => readRecipients('k').map(recipientKey).join(' ').replaceAll('thread:', '');

  it('holds each once, and of too many the newest', () => {
    writeRecipients(
      'k',
      [...'abacdef'].map((id) => toThread(id)),
    );
    expect(listed()).toBe('b c d e f');
    restoreRecipient('k', toThread('a'));
    restoreRecipient('k', toThread('d'));
    expect(listed()).toBe('c d e f a');
  });

  it('is cleared after a send only if nobody changed it meanwhile', () => {
    writeRecipients('k', [toThread('a')]);
    const sentTo = readRecipients('k');
    writeRecipients('k', [toThread('a')]);
    expect(clearRecipients('k', sentTo)).toBe(false);
    expect(clearRecipients('k', readRecipients('k'))).toBe(true);
    expect(listed()).toBe('');
  });

  it('ends the send attempt with an edit, but not with what the send itself notes', () => {
    const attempt = attemptFor('k');
    storeRecipients('k', [toThread('a')]);
    expect(holdsAttempt('k', attempt)).toBe(true);
    writeRecipients('k', []);
    expect(holdsAttempt('k', attempt)).toBe(false);
  });
});

describe('who is offered', () => {
  const providers = {
    'acp:own': { available: true },
    codex: { available: true, builtIn: true },
    claude: { available: true },
  } as const;
  const desk = { deviceId: 'desk', name: 'Desk', online: true };
  const agents: AgentsView = { state: 'ready', thisMacId: 'desk', providers, devices: [desk] };

  it('takes a built-in agent only once it is signed in', () => {
    expect(connectedAgents(providers)).toEqual(['claude', 'acp:own']);
    expect(
      connectedAgents({
        claude: { available: true, paused: true },
        codex: { available: true, signedIn: false },
      }),
    ).toEqual([]);
  });

  it.each<[Partial<AgentsView>, string | undefined]>([
    [{}, undefined],
    [{ devices: [{ ...desk, online: false }] }, "Computer offline, starts when it's back"],
    [{ state: 'not_running' }, 'Connecting this computer…'],
    [{ state: 'not_running', connectError: 'refused' }, "Couldn't connect this computer"],
  ])('says why work would wait: %j', (status, queued) => {
    expect(connectedAgentChoices(CLOSED, { ...agents, ...status })[0]?.queued).toBe(queued);
  });

  it('says how busy each agent is, and never offers Tovra for a new thread', () => {
    const experiments = { ...CLOSED, flags: { [PROPOSALS]: true }, tovra: 'connected' } as const;
    const rows = [row('a', { needsYou: 1, running: true }), row('b', { running: true }), row('c')];
    expect(mentionChoices(experiments, agents, rows).map(({ load }) => load)).toEqual([
      '1 needs you · 1 working',
      'Free',
    ]);
    expect(mentionChoices(CLOSED, agents, rows)).toEqual([]);
  });

  it('puts the own thread first, then its kin, then the newest', () => {
    const ordered = ownFirst(
      [thread('old', 'claude', { at: 1 }), thread('kin', 'claude', { related: true })],
      [thread('new', 'noriva', { at: 2 }), thread('own', 'codex', { current: true })],
    );
    expect(ordered.map(({ title }) => title)).toEqual(['own', 'kin', 'new', 'old']);
  });

  it('lists the sessions of computers that are there, without those that have a conversation', () => {
    const sessions = [
      session('older', { threadId: 'a' }),
      session('newer', { threadId: 'b', lastActive: 5 }),
      session('continued', { threadId: 'c' }),
      session('away', { deviceId: 'lap' }),
    ];
    const devices = [
      { ...desk, online: false },
      { deviceId: 'lap', name: 'Lap', online: false },
    ];
    const rows = [row('x', { provider: 'codex', deviceId: 'desk', providerThreadId: 'c' })];
    const groups = computerGroups(devices, sessions, rows, 'desk');
    expect(groups.map((group) => group.sessions.map(({ title }) => title))).toEqual([['newer', 'older'], []]);
  });
});

describe('the recipients of a sent message', () => {
  it.each([
    [{ sessionId: 'Fix it' }, 'Claude · Fix it'],
    [{ sessionId: 'gone' }, 'Its name then'],
    [{ sessionId: 'gone', provider: 'codex' }, 'Codex'],
    [{ sessionId: 'other', provider: 'nobody' }, 'Another thread'],
  ])('names %j', (recipient, name) => {
    const whoIs = whoIsAmong([row('Fix it')], []);
    expect(nameOfRecipient(recipient, whoIs, new Map([['gone', 'Its name then']])).name).toBe(name);
  });

  it('shows them where the message was written, without the room itself', () => {
    const to = [{ sessionId: 'room' }, { sessionId: 'a' }];
    expect(mentioned({ by: 'user', source: 'room', to }, undefined, 'room')).toEqual([{ sessionId: 'a' }]);
    expect(mentioned({ by: 'user', source: 'room', to }, undefined, 'a')).toEqual([]);
    const author = { sessionId: 'room' };
    expect(isNoteToSelf({ by: 'thread', author, to }, 'room')).toBe(false);
    expect(isNoteToSelf({ by: 'thread', author, to: [author] }, 'room')).toBe(true);
  });
});
