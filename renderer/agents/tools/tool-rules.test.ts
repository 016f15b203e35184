/*
 * Pins the rules in `tool-rules.ts` with one small shared fixture: what counts as switchable, how
 * a choice is applied, when commands fold and how a server's state is worded. Tests vary the
 * fixture by spreading it into a new object, so they don't affect each other.
 */
import { expect, it } from 'vitest';
import type { ConversationTools, McpServer } from '../../../main/agents/messages/agent-tools.ts';
import { hasToggle, panelCommands, serverLine, toolsOn, withChoice } from './tool-rules.ts';

const server = (name: string, more?: Partial<McpServer>) => ({
  name,
  enabled: true,
  toggleable: true,
  ...more,
});
/**
 * The skill `a` shares its name with a server on purpose, and `c` is on but has no switch.
 */
const tools: ConversationTools = {
  mcp: [server('a'), server('b', { enabled: false }), server('c', { toggleable: false })],
  skills: ['a', 'y', 'z'].map((name) => ({ name, enabled: true })),
  skillsToggleable: true,
};

it('counts only what can be switched here', () => {
  // With skills switchable, server `a` and three skills make 4; without them only `a` is left.
  // `slice(2)` keeps just `c`, so nothing can be switched.
  const fixed = { ...tools, skillsToggleable: false };
  expect([toolsOn(tools), toolsOn(fixed)]).toEqual([4, 1]);
  expect([hasToggle(fixed), hasToggle({ ...fixed, mcp: tools.mcp.slice(2) })]).toEqual([true, false]);
});

it('switches a skill without touching the server of the same name', () => {
  const switched = withChoice(tools, 'skill', 'a', false);
  expect([switched.skills[0]?.enabled, switched.mcp[0]?.enabled]).toEqual([false, true]);
});

// In `1234z` the `z` is a skill and drops out, leaving 4, which are all shown. `12345` keeps 5, so
// only 3 are shown.
it.each([
  ['1234z', 4, 4],
  ['12345', 5, 3],
])('lists the commands %s that are no skills, and folds from five', (names, all, shown) => {
  const listed = panelCommands({ ...tools, commands: [...names].map((name) => ({ name })) }, 'claude');
  expect([listed.all.length, listed.shown.length]).toEqual([all, shown]);
});

// The first case shows that being off wins over a failed status; the last, that a status without a
// case of its own reads as on.
it.each<[Partial<McpServer>, ReturnType<typeof serverLine>]>([
  [{ enabled: false, status: 'failed' }, { text: 'Off' }],
  [{ status: 'needs_auth' }, { text: 'Needs sign-in. Sign in to it in Claude.', warns: true }],
  [{ status: 'connected', tools: 1 }, { text: 'Connected · 1 tool' }],
  [{ status: 'connected', tools: 0 }, { text: 'Connected · 0 tools' }],
  [{ status: 'resting' }, { text: 'On' }],
])('says how a server stands: %j', (state, line) => {
  expect(serverLine(server('a', state), 'Claude')).toEqual(line);
});
