import { expect, it } from 'vitest';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import { ago, row, todo } from '../work.fixture.ts';
import { todoChatLabel, todoChatOf } from './todo-chat.ts';

function chip(fields: Partial<LibraryTodo>, rows: AgentConversationRow[] = []) {
  // Only the id 'chat' finds a chat, an unread one; any other id, such as 'gone', finds nothing.
  const chat = todoChatOf(todo(fields), rows, (id) => (id === 'chat' ? { unread: true } : undefined));
  if (!chat) return undefined;
  // The flags are listed by key and not by value, so a flag that was present but undefined would
  // show up and fail the test.
  const { sessionId, provider: _, status: __, ...flags } = chat;
  return [todoChatLabel(chat), sessionId, ...Object.keys(flags)].filter(Boolean).join(', ');
}

// The first two cases differ only in the to-do: the conversation's own turn is over, so the
// to-do's state decides between the two labels.
it.each<[Partial<AgentConversationRow>, state: string, string]>([
  [{}, 'waiting', 'Claude · Needs you, thread, needsYou'],
  [{}, 'working', 'Claude · Working, thread, working'],
  [{ running: true }, 'waiting', 'Claude · Working, thread, working'],
  [{ running: true, needsYou: 1 }, 'working', 'Claude · Needs you, thread, needsYou'],
  [{ unread: true }, 'open', 'Claude · Finished, thread, finished, unseen'],
  [{ offline: true, running: true }, 'open', 'Claude · Waiting for your computer, thread'],
  [{ paused: { resetsAt: ago(10 ** 11) } }, 'open', 'Claude · Paused, thread'],
  [{ outcome: 'failed', unread: true }, 'waiting', 'Claude · Failed, thread, failed'],
])('with the conversation %j a to-do that is %s shows "%s"', (fields, state, shown) => {
  expect(chip({ state, executionSessionId: 'thread' }, [row(fields)])).toBe(shown);
});

it.each<[Partial<LibraryTodo>, string?]>([
  [{ chatAgent: 'codex', executionQueued: true }, 'Codex · Working, working'],
  [{ chatAgent: 'codex', executionSessionId: 'gone' }, 'Codex, gone'],
  [{ handedTo: 'codex', state: 'waiting' }, 'Noriva · Codex needs you, needsYou'],
  [{ handedTo: 'codex', state: 'working' }, 'Noriva · Codex is working, working'],
  [{ handedTo: 'codex', state: 'waiting', waitReason: 'quota' }, 'Noriva · Working, working'],
  [{ state: 'waiting', waitReason: 'computer' }, 'Noriva · Waiting for your computer'],
  [{ executionSessionId: 'chat' }, 'Noriva · Finished, chat, finished, unseen'],
  [{ executionSessionId: 'gone', lastOutcome: 'unknown' }, "Noriva · Didn't finish, unverified"],
  [{ state: 'done', executionQueued: true, lastOutcome: 'unknown' }, undefined],
])('without a conversation %j shows "%s"', (fields, shown) => {
  expect(chip(fields)).toBe(shown);
});
