/*
 * Pins down the wording and parsing helpers behind the agents page: command lines, removal
 * notices, folder permissions and the state of a computer. The functions are called directly,
 * without rendering a component. Expected texts are the English ones, so a change of wording there
 * shows up here.
 */
import { expect, test } from 'vitest';
import type { StandingGrant } from '../../../main/agents/daemon/core-status.ts';
import { computerLine } from './computers/computer-words.ts';
import { grantLine, grantSheetLine, sortGrants } from './folders/grant-words.ts';
import { commandLine, parseArgs, removedNotice, reportedAcp } from './own-agents/acp-words.ts';

// Double quotes group words and vanish, even in the middle of an argument, and an empty pair still
// gives an empty argument. Single quotes and backslashes are ordinary characters. An unclosed
// quote runs to the end and keeps its trailing space.
test.for([
  ['--acp  "a b"  \'\'', ['--acp', 'a b', "''"]],
  ['""', ['']],
  [' \t ', []],
  ['a"b c"d', ['ab cd']],
  ['--dir "not closed ', ['--dir', 'not closed ']],
  ['C:\\agents\\run.exe', ['C:\\agents\\run.exe']],
] as const)('%s has these arguments', ([line, args]) => {
  expect(parseArgs(line)).toEqual(args);
});

test('an agent is told by its command, and what its threads become once it is removed', () => {
  // An argument with a space gets its quotes back, so that the line can be parsed again.
  expect(commandLine({ command: 'quill', args: ['acp', '--dir', 'my folder'] })).toBe(
    'quill acp --dir "my folder"',
  );
  // Without threads there is nothing to tell, hence no notice.
  expect(removedNotice('my-agent', 0)).toBeUndefined();
  expect(removedNotice('my-agent', 1)).toMatch(/^My-agent is removed. Its 1 thread stays/);
  expect(removedNotice('my-agent', 2)).toMatch(/Its 2 threads stay/);
  expect(
    reportedAcp({ providers: { claude: { available: true }, 'acp:quill': { available: true } } }),
  ).toEqual(['quill']);
});

test('permissions are in the order of their kinds, the oldest first, and name what they cover', () => {
  const grant = (id: string, kind: StandingGrant['kind'], createdAt: number): StandingGrant => ({
    id,
    kind,
    createdAt,
    folder: '/app',
    text: 'git',
    conversationId: id,
  });
  // Kind outranks age: b comes before c although it is newer. Within one kind the age decides, so
  // a1 from 5 precedes a2 from 9.
  const grants = [grant('d', 'sessions', 1), grant('c', 'scope', 1), grant('b', 'conversation', 3)];
  const rules = [grant('a2', 'rule', 9), grant('a1', 'rule', 5)];
  const sorted = sortGrants([...grants, ...rules]);
  expect(sorted.map(({ id }) => id)).toEqual(['a1', 'a2', 'b', 'c', 'd']);

  // Knows a title for c alone, so b shows the wording without one.
  const titleOf = (id?: string) => (id === 'c' ? 'Tides' : undefined);
  expect(sorted.slice(1).map((each) => grantLine(each, titleOf))).toEqual([
    'Always allows commands starting “git”',
    'Edits allowed in a conversation',
    'Read and write in git (“Tides”)',
    'Claude can read past sessions here',
  ]);
  expect(grantSheetLine(grant('x', 'scope', 1), titleOf)).toBe('Reading and writing in git');
});

// Asleep wins over online, and signing out wins over being this computer. A platform without a
// known name, such as linux, leaves just the state.
test.for([
  [{ online: true, platform: 'darwin' }, false, 'macOS · Online'],
  [{ online: true, asleep: true }, false, 'Asleep'],
  [{ online: false, platform: 'linux' }, false, 'Offline'],
  [{ online: true, platform: 'win32' }, true, 'Windows · This computer'],
  [{ online: true, signingOut: true }, true, 'Signed out, finishing up'],
] as const)('%o reads %s', ([computer, isThis, line]) => {
  expect(computerLine({ deviceId: 'a', name: 'A', ...computer }, isThis)).toBe(line);
});
