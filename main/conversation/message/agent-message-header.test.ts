/*
 * Checks how the header of an agent's message is read from metadata of unknown shape.
 */
import { expect, test } from 'vitest';
import { agentMessageOf, agentMessageTextOf } from './agent-message-header.ts';

test('an agent’s message in the chat needs its ids and its kind', () => {
  const agentMessage = { messageId: '', conversationId: 'c', kind: 'end', text: 'Done' };
  const read = { messageId: '', conversationId: 'c', kind: 'end', needsReply: false };
  // The unknown outcome is dropped and "yes" is not taken for true, yet the header as a whole
  // stays valid.
  expect(
    agentMessageOf({ agentMessage: { ...agentMessage, outcome: 'aborted', needsReply: 'yes' } }),
  ).toStrictEqual(read);
  expect(agentMessageTextOf({ agentMessage })).toBe('Done');
  expect(agentMessageTextOf({ agentMessage: { ...agentMessage, kind: 'note' } })).toBeUndefined();
});
