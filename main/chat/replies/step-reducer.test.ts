import { expect, test } from 'vitest';
import { CONFIRMATION_CALL } from '../../conversation/cards/confirmation-call.ts';
import { createStepReducer } from './step-reducer.ts';

const SEARCH = 'memory_search';
const OK = { status: 'ok' };
const call = (id: string | undefined, name = SEARCH, args = {}) => ({ functionCall: { id, name, args } });
const answer = (id: string | undefined, response: object = OK, name = SEARCH) => ({
  functionResponse: { id, name, response },
});
const confirm = (id: string, name = 'GMAIL_SEND_EMAIL') =>
  call('c', CONFIRMATION_CALL, { originalFunctionCall: { id, name } });
const decide = (confirmed: boolean) => answer('c', { confirmed }, CONFIRMATION_CALL);

function reduced(parts: unknown[]) {
  const reducer = createStepReducer();
  for (const part of parts) reducer.take([part]);
  return reducer;
}
const statuses = (reducer: ReturnType<typeof reduced>) =>
  reducer.steps().map(({ id, status }) => `${id} ${status}`);

test.each<[string, unknown[], string[]]>([
  ['a call changes in its place', [call('a'), call('b'), null, answer('a')], ['a done', 'b running']],
  ['a repeated call without an id is one', [call(undefined), call(undefined)], ['take1-0 running']],
  [
    'unless the first is over',
    [call(undefined), answer(undefined), call(undefined)],
    ['take1-0 done', 'take3-0 running'],
  ],
  [
    'a response without an id is for the oldest call of its name',
    [call(undefined, 'todos'), call(undefined), call(undefined, SEARCH, { query: 'x' }), answer(undefined)],
    ['take1-0 running', 'take2-0 done', 'take3-0 running'],
  ],
  ['a confirmation shows as the call it asks about', [confirm('a')], ['a pending']],
  ['which the user can decline', [confirm('a'), decide(false)], ['a declined']],
  ['the first final response holds', [call('a'), answer('a'), answer('a', { error: 'late' })], ['a done']],
  [
    'a waiting one does not',
    [call('a'), answer('a', { status: 'approval_required' }), answer('a', { error: 'no' })],
    ['a failed'],
  ],
  ['a response needs no call', [answer('a'), answer('a', { error: 'late' })], ['a done']],
  [
    'plumbing shows only when it fails',
    [call('a', 'list_skills'), call('b', 'list_skills'), answer('b', { error: 'x' })],
    ['b failed'],
  ],
  ['a computer has no line until it answers', [call('a', 'computer_shell')], []],
  [
    'and one that had to be approved does not run for ever',
    [call('a', 'computer_shell'), confirm('a'), decide(true), answer('a', OK, 'computer_shell')],
    ['a done'],
  ],
  [
    'one that was declined never shows as allowed',
    [
      call('a', 'computer_shell'),
      confirm('a'),
      decide(false),
      answer('a', { error: 'no' }, 'computer_shell'),
    ],
    ['a declined'],
  ],
  [
    'nor one that still waits for the user',
    [
      call('a', 'computer_shell'),
      confirm('a'),
      answer('a', { status: 'approval_required' }, 'computer_shell'),
    ],
    ['a pending'],
  ],
])('%s', (_, parts, expected) => {
  expect(statuses(reduced(parts))).toEqual(expected);
});

test('a stop fails what runs, and leaves what waits for the user or a computer', () => {
  const reducer = reduced([call('a'), confirm('b'), call('d', 'computer_files'), call('e'), answer('e')]);
  for (const _ of [1, 2]) reducer.steer({ taskId: 'more', text: 'And the prices' });
  reducer.close();
  expect(statuses(reducer)).toEqual(['a failed', 'b pending', 'e done', 'steer-more done']);
});

const error = (code: string, more = {}) => ({ status: 'error', code, ...more });
const lines = (from_line: number) => ({ path: 'a.md', from_line, to_line: 40, total_lines: 40 });

test.each<[string, object, object, object]>([
  ['files', { action: 'read' }, lines(1), { title: 'Read a.md' }],
  [
    'files',
    { action: 'read' },
    { ...lines(5), computer: 'Studio' },
    { title: 'Read a.md', detail: 'lines 5 to 40 · Studio' },
  ],
  [
    'files',
    { action: 'find', path: '*.md' },
    { files: [1, 2, 3], folder: 'docs' },
    { title: 'Found 3 files in docs', detail: '*.md' },
  ],
  ['files', {}, { files: [1] }, { title: 'Found 1 file' }],
  ['files', { action: 'edit' }, { device_id: 'mac' }, { title: 'Edited a file' }],
  [
    'files',
    { action: 'create', path: 'a.md' },
    { folder: 'docs', device_id: 'mac', checkpoint: 'k' },
    {
      title: 'Created a.md in docs',
      detail: 'allowed in docs',
      undo: { deviceId: 'mac', checkpointId: 'k', path: 'a.md', created: true },
    },
  ],
  ['shell', { command: ' ls \nrm x' }, { title: 'List' }, { title: 'Allowed once', detail: 'List · ls' }],
  ['shell', {}, error('declined'), { title: 'You said no to: run a command', status: 'declined' }],
  [
    'apps',
    {},
    error('computer_offline'),
    { title: 'Your computer is offline', detail: 'nothing was opened', status: 'failed' },
  ],
  ['apps', { app: 'Mail' }, error('failed'), { title: 'Open Mail', status: 'failed' }],
  ['files', { action: 'edit' }, error('outside'), { title: 'Edit a file', status: 'declined' }],
  ['files', { action: 'find' }, error('needs_choice'), { title: 'Looking on each computer' }],
])('on a computer: %s %j', (tool, args, response, line) => {
  const name = `computer_${tool}`;
  expect(reduced([call('a', name, args), answer('a', response, name)]).steps()).toEqual([
    { id: 'a', status: 'done', ...line },
  ]);
});

test.each<[string, object, object, string[] | undefined, string[] | undefined]>([
  ['GMAIL_SEND_EMAIL', {}, OK, ['GMAIL_SEND_EMAIL'], undefined],
  ['Gmail_SEND', {}, OK, undefined, undefined],
  ['COMPOSIO_SEARCH_TOOLS', {}, { error: 'x' }, undefined, undefined],
  [
    'COMPOSIO_MULTI_EXECUTE_TOOL',
    { tools: [{ tool_slug: 'A_B' }, { tool_slug: 'A_B' }, {}] },
    OK,
    ['A_B'],
    undefined,
  ],
  [
    'COMPOSIO_MANAGE_CONNECTIONS',
    { toolkit_slug: 'slack' },
    { apps: ['gmail', 'gmail'] },
    undefined,
    ['gmail'],
  ],
])('the apps of %s', (name, args, response, toolNames, connectorSlugs) => {
  const steps = reduced([call('a', name, args), answer('a', response, name)]).steps();
  expect(steps.map((step) => [step.toolNames, step.connectorSlugs])).toEqual([[toolNames, connectorSlugs]]);
});
