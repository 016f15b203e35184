/*
 * Checks which texts count as providers of each sort, and the names they are shown by.
 */
import { expect, test } from 'vitest';
import {
  isAcpProvider,
  isConversationAgent,
  isConversationProvider,
  providerName,
} from './agent-providers.ts';

// One leading letter or digit and up to 31 more characters may follow the prefix, so 32 pass and
// 33 don't; a trailing line break is refused too.
test.each([
  ['acp:7', true],
  ['acp:gemini_cli-2', true],
  [`acp:${'a'.repeat(32)}`, true],
  [`acp:${'a'.repeat(33)}`, false],
  ['acp:', false],
  ['acp:-a', false],
  ['acp:Gemini', false],
  ['acp:gemini\n', false],
  [7, false],
])('%j as an agent client protocol provider: %s', (value, accepted) => {
  expect(isAcpProvider(value)).toBe(accepted);
});

test('Tovra talks but runs on no computer; the product AI is neither', () => {
  expect(['claude', 'codex', 'acp:x', 'tovra', 'noriva', ''].filter(isConversationAgent)).toEqual([
    'claude',
    'codex',
    'acp:x',
  ]);
  expect(isConversationProvider('tovra')).toBe(true);
  expect(isConversationProvider('')).toBe(false);
});

// Unlisted providers lose the four characters of "acp:" and gain a capital.
test.each([
  ['tovra', 'Tovra'],
  ['acp:gemini', 'Gemini'],
  ['acp:x', 'X'],
  ['acp:my-agent', 'My-agent'],
])('%s is shown as %s', (provider, name) => {
  expect(providerName(provider)).toBe(name);
});
