/*
 * Tests the account functions on small catalogs and the connecting flow against a fake bridge. app
 * and catalogOf build the input, and only folds the first app into one line of text that can be
 * compared. For the flow, the connecting helper returns the store and its actions together with
 * what was applied and a way to read the bridge calls, so a test can check the outcome and the
 * path to it.
 */
import { expect, test } from 'vitest';
import type { ConnectorCatalog, ConnectorEntry } from '../../../main/library/connectors/connectors.ts';
import { type Answers, fakeBridge, later, settle } from '../../kit/page.fixture.ts';
import { createConnecting } from './connecting.ts';
import { accountName, accountRows, isNameTaken, withAccounts, withAnswer } from './connector-accounts.ts';

/** Accounts as "label:state", which is also their id. */
function app(slug: string, ...accounts: string[]): ConnectorEntry {
  const listed = accounts.map((id) => ({ id, label: id.split(':')[0] ?? '', state: id.split(':')[1] ?? '' }));
  // Only 'connected' is told apart: an app whose one account is 'reconnect_required' starts as
  // 'not_connected' here.
  const state = accounts.some((id) => id.endsWith(':connected')) ? 'connected' : 'not_connected';
  const name = slug.charAt(0).toUpperCase() + slug.slice(1);
  return { slug, name, logoUrl: '', categories: [], connection: { state, accounts: listed } };
}

const catalogOf = (...connectors: ConnectorEntry[]): ConnectorCatalog => ({
  connectors,
  popular: [],
  sections: [],
});
/**
 * An app without accounts gives "not_connected: ", with the space at the end.
 */
const only = ({ connectors: [entry] }: ConnectorCatalog) =>
  `${entry?.connection.state}: ${entry?.connection.accounts.map(({ id }) => id).join(' ')}`;

test('lists accounts by app and name, without those under way', () => {
  // The label 'SLACK' equals the slug apart from case, so that account goes by the app's name and
  // sorts between 'old' and 'work'. 'new' is still connecting and gets no row.
  const slack = app('slack', 'work:connected', 'SLACK:connected', 'new:connecting', 'old:reconnect_required');
  const rows = accountRows(catalogOf(slack, app('gmail', 'mika:connected'), app('zoom')));
  expect(rows.map(({ entry, account }) => accountName(entry, account))).toEqual([
    'mika',
    'old',
    'Slack',
    'work',
  ]);
  // 'WORK' is the account's own name, so it isn't taken. 'slack' is, by the account that goes by
  // the app's name, while 'new' is free because its account is still under way.
  const [work] = slack.connection.accounts;
  expect(work && ['WORK', 'slack', 'new'].map((name) => isNameTaken(slack, work, name))).toEqual([
    false,
    true,
    false,
  ]);
});

test.each([
  [
    'the only one that works',
    ['a:connected', 'b:reconnect_required'],
    'reconnect_required: b:reconnect_required',
  ],
  ['one of two that work', ['a:connected', 'b:connected'], 'connected: b:connected'],
  ['the last one', ['a:connected'], 'not_connected: '],
])('disconnecting %s changes what the app says of itself', (_, accounts, after) => {
  const catalog = catalogOf(app('slack', ...accounts));
  // slice(1) drops the first account, as a disconnect would. In the first case only b is left, so
  // the state falls from 'connected' to 'reconnect_required'.
  expect(only(withAccounts(catalog, 'slack', (held) => held.slice(1)))).toBe(after);
});

test('an answer speaks for one account only', () => {
  const held = catalogOf(app('slack', 'a:connected', 'b:connected'));
  // Holds c and neither a nor b, so the expectations show that accounts not asked about stay as
  // they were.
  const answer = { state: 'connected', accounts: [{ id: 'c', label: 'c', state: 'connected' }] };
  const settled = (accountId: string, ifAbsent: 'remove' | 'keep') =>
    only(withAnswer(held, { slug: 'slack', accountId }, answer, ifAbsent));
  // c is in the answer but not yet in the catalog, so it is added at the end.
  expect(settled('c', 'keep')).toBe('connected: a:connected b:connected c');
  expect(settled('a:connected', 'keep')).toBe('connected: a:connected b:connected');
  // The answer lacks a, which goes with 'remove' and stays with 'keep'. c isn't added, because the
  // question was about a.
  expect(settled('a:connected', 'remove')).toBe('connected: b:connected');
});

const link = {
  state: 'connecting',
  connectionId: 'new',
  authorizationUrl: 'https://agree.example',
  expiresAt: null,
};

function connecting(answers: Answers) {
  const { api, callsOf } = fakeBridge(answers);
  const applied: unknown[] = [];
  // Each call of apply is kept as the list of its arguments.
  return { ...createConnecting(api, (...given) => void applied.push(given)), applied, callsOf };
}

test.each([
  ['agreed to', link, { state: 'connected', accounts: [] }, undefined],
  ['not agreed to', link, { state: 'connecting', accounts: [] }, 'auth-incomplete'],
  [
    'there already',
    { ...link, state: 'connected', authorizationUrl: '' },
    { state: 'connected', accounts: [] },
    undefined,
  ],
  ['asked too late', { ...link, expiresAt: '2020-01-01T00:00:00Z' }, undefined, 'auth-error'],
  ['without a link', { ...link, authorizationUrl: '' }, undefined, 'auth-error'],
])('a connection %s', async (_, authorization, connection, problem) => {
  // finishAuthorization and status give the same connection, so a case needs no word on which of
  // them confirmed takes.
  const { state, connect, applied, callsOf } = connecting({
    'connectors.authorize': () => authorization,
    'connectors.finishAuthorization': () => connection,
    'connectors.status': () => connection,
  });
  await connect(app('slack', 'a:connected'));
  expect(state.get()).toEqual({ problem });
  // A case without a connection fails before anything is confirmed, so nothing may be applied.
  expect(applied).toEqual(connection ? [['slack', 'new', connection]] : []);
  // No account is passed, so a new one is authorized; true says that the app has a connected
  // account already.
  expect(callsOf('connectors.authorize')).toEqual([['slack', true]]);
});

test('one is connected at a time, and leaving closes its window', async () => {
  // Keeps the authorization open until cancelAuthorization makes it fail.
  const agreed = later<unknown>();
  const { state, connect, leave, applied, callsOf } = connecting({
    'connectors.reauthorize': () => link,
    'connectors.finishAuthorization': () => agreed.promise,
    'connectors.cancelAuthorization': () => agreed.fail(new Error('cancelled')),
  });
  const slack = app('slack', 'a:reconnect_required');
  const done = connect(slack, slack.connection.accounts[0]);
  // Lets the first attempt get as far as waiting for the user before the second is tried.
  await settle();
  // Returns at once, since slack is still under way: busy stays 'slack', and authorize is never
  // called for gmail.
  await connect(app('gmail'));
  expect(state.get()).toEqual({ busy: 'slack' });
  leave();
  // Resolves although the authorization failed, because connect catches the rejection.
  await done;
  expect([
    callsOf('connectors.cancelAuthorization').length,
    callsOf('connectors.authorize'),
    applied,
  ]).toEqual([1, [], []]);
});
