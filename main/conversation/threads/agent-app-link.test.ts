/*
 * Checks which address agentAppLink gives for each provider, with the installed paths and the file
 * check passed in, so that no application has to be present.
 */
import { expect, test } from 'vitest';
import { agentAppLink } from './agent-app-link.ts';

test.each([
  ['claude', undefined, 'claude://code/new'],
  ['codex', 't-1', 'codex://launch'],
  ['codex', '0198C5A0-0000-7000-8000-00000000000A', 'codex://threads/0198C5A0-0000-7000-8000-00000000000A'],
  ['acp:one', undefined, 'file:///Applications/One%20%231.app'],
  ['acp:two', undefined, undefined],
] as const)('the link to the application of %s (%s) is %s', (provider, providerThreadId, link) => {
  const appsOf = () => ['/Applications/Missing.app', '/Applications/One #1.app'];
  // The first path never exists, so acp:one must go on to the second; for acp:two none exists and
  // there is no link.
  const exists = (path: string) => provider === 'acp:one' && !path.includes('Missing');
  expect(agentAppLink({ provider, providerThreadId }, { appsOf, exists })).toBe(link);
});

// A share's two leading backslashes split into two empty names, which become the slashes before
// the host.
test.each([
  [String.raw`C:\Program Files\One #1\One.exe`, 'file:///C:/Program%20Files/One%20%231/One.exe'],
  [String.raw`\\office\apps\One.exe`, 'file://office/apps/One.exe'],
])('on Windows, %s is opened as %s', (path, link) => {
  expect(agentAppLink({ provider: 'acp:one' }, { appsOf: () => [path], exists: () => true })).toBe(link);
});
