/*
 * Checks what a run shows beside its words: receipts, hand-offs, plans and places. Most tests put
 * raw metadata on one reply, pass it through `transcriptTurns` and look at the only row that comes
 * out, while the briefs are also parsed directly. The stored values are often damaged on purpose,
 * because the rules for what is dropped and what costs the whole entry are the point here.
 */
import { describe, expect, onTestFinished, test } from 'vitest';
import { chooseLanguage } from '../../../../catalogs/app-language.ts';
import type { StoredRecord } from '../../../base/values/stored-values.ts';
import { parseHandoffBrief } from '../handoff.ts';
import { transcriptTurns } from '../transcript-turns.ts';
import { log, reply } from './chat-log.fixture.ts';

/**
 * The reply is the first event of its log, which is why the expected ids below start with `e0`.
 */
const rowWith = (metadata: StoredRecord) =>
  transcriptTurns(log(reply('Done.', metadata)), undefined, true)[0];

const text = (words: string) => ({ kind: 'text', text: words });
const action = (fields: StoredRecord) => ({
  slug: 'GMAIL_SEND_EMAIL',
  toolkit: 'gmail',
  toolkitName: 'Gmail',
  verb: 'send',
  template: 'generic',
  slots: {},
  attributes: [],
  details: [],
  warnings: [],
  ...fields,
});
const brief = { version: 1, goal: 'Ship it', facts: [], limits: [], shortened: false };

describe('receipts', () => {
  const people = { kind: 'people', people: [{ name: 'Aiko', address: 'a@x' }, { address: 'b@x' }] };
  // The label is blank, so the row falls back to the name of the parameter and reads "priority:
  // high, now".
  const priority = {
    param: 'priority',
    label: { 'en-US': ' ' },
    value: { kind: 'list', items: ['high', 'now'] },
  };

  // Columns are the fields changed on the base action, then the header, rows and summary expected.
  // `constructor` is a name that every plain object inherits, so it must not be found when a verb
  // is looked up. U+202E reverses the direction of text and has to be spelled out in the row. In
  // the last two cases a target is left out beside a title, but becomes the title where there is
  // none.
  test.each([
    [{}, 'Sent via Gmail', [], 'Send email'],
    [{ slug: 'PING', verb: 'constructor', toolkitTitle: { 'en-US': 'Mail' } }, 'Done in Mail', [], 'Ping'],
    [
      { template: 'message', slots: { to: people, body: text('Hi'), subject: text('Plan') } },
      'Sent via Gmail',
      ['To: Aiko <a@x>, b@x', 'Subject: Plan'],
      undefined,
    ],
    [
      { template: 'message', slots: { to: text('Aiko \u202e <a@x>') } },
      'Sent via Gmail',
      ['To: Aiko ⟨U+202E⟩ <a@x>'],
      undefined,
    ],
    [
      { template: 'record', slots: { title: text('A'), container: text('B'), target: text('C') } },
      'Sent via Gmail',
      ['Title: A', 'In: B'],
      undefined,
    ],
    [
      {
        toolkit: 'quarro_todos',
        template: 'record',
        slots: { target: text('A'), description: text('B') },
        attributes: [priority],
      },
      'Sent via Gmail',
      ['Title: A', 'Note: B', 'priority: high, now'],
      undefined,
    ],
  ])('the card of %j', (fields, header, rows, summary) => {
    const [card] = rowWith({ actionReceipts: [action(fields)] })?.receipts ?? [];
    expect([card?.header, card?.rows.map((row) => `${row.label}: ${row.text}`), card?.summary]).toEqual([
      header,
      rows,
      summary,
    ]);
  });

  test('a card speaks the language that the approval spoke', () => {
    // The language is shared state, and other tests here expect English. The reset is registered
    // before the change so that it also runs when an expectation fails.
    onTestFinished(() => chooseLanguage('en-US'));
    chooseLanguage('ja-JP');
    const toolkitTitle = { 'en-US': 'Calendar', 'ja-JP': 'Cal' };
    const slots = { title: text('A'), start: text('B') };
    const scheduled = action({ verb: 'schedule', template: 'calendar', toolkitTitle, slots });
    expect(rowWith({ actionReceipts: [scheduled] })?.receipts).toMatchObject([
      {
        header: 'Cal に予定を入れました',
        rows: [{ label: 'タイトル' }, { label: '開始' }],
      },
    ]);
  });

  // Ids keep the stored position, also where entries are dropped or counted together. The damaged
  // receipt takes place 0, four equal mails at 1 to 4 become `e0:1`, and the to-dos stay apart as
  // 5 to 8. The first failure has no error text and isn't shown, so the second is `failed:1`.
  test('failures come first, and many of one action are counted, unless they are to-dos', () => {
    const four = (fields: StoredRecord) => Array.from({ length: 4 }, () => action(fields));
    const row = rowWith({
      actionReceipts: ['damaged', ...four({}), ...four({ slug: 'TODO', toolkit: 'quarro_todos' })],
      actionFailures: [action({}), action({ error: 'Bounced' })],
    });
    expect(row?.receipts?.map(({ id }) => id)).toEqual([
      'e0:failed:1',
      'e0:1',
      'e0:5',
      'e0:6',
      'e0:7',
      'e0:8',
    ]);
    // The count stands in the header, and a counted card has no rows.
    expect(row?.receipts?.slice(0, 2)).toMatchObject([
      { header: 'Failed in Gmail', error: 'Bounced' },
      { header: 'Sent via Gmail · 4', rows: [] },
    ]);
  });
});

describe('hand-offs', () => {
  const to = (provider: string) =>
    action({
      toolkit: 'quarro_agents',
      template: 'record',
      slots: { description: text('Fix it') },
      details: [
        { param: 'conversation_id', value: 'c' },
        { param: 'provider', value: provider },
      ],
      handoffBrief: { ...brief, shortened: undefined },
      handoffCarried: { todo: { id: 't' } },
    });

  // With `shortened` undefined the brief doesn't read, and the strict comparison proves that the
  // hand-off then has no `brief` key at all. The carried to-do has only an id, so its title
  // becomes an empty string. The receipt that remains is the second one stored, hence `e0:1`.
  test('one with a brief that doesn’t read is still a hand-off; one to nobody known is a plain receipt', () => {
    const row = rowWith({ actionReceipts: [to('tovra'), to('nobody')], readBy: { c: 'then' } });
    expect(row?.handoffs).toStrictEqual([
      {
        eventId: 'e0',
        conversationId: 'c',
        provider: 'tovra',
        text: 'Fix it',
        todo: { id: 't', title: '' },
        readBy: { c: 'then' },
      },
    ]);
    expect(row?.receipts?.map(({ id }) => id)).toEqual(['e0:1']);
  });

  const from = (kind: string, label: string) => ({ id: 'l', text: 'Line', source: { kind, label } });
  const tools =
    "If you need something from the user's meetings, memory or To Dos, look it up with the noriva_search and noriva_get tools.";

  // A label that only repeats the kind isn't said twice, so "Meeting" stays one word while "Sync"
  // gives "Meeting · Sync". The sentence about the tools is cut out of the middle of the report
  // text and survives only as `canAsk`.
  test.each([
    [
      { facts: [from('meeting', 'Meeting'), from('meeting', 'Sync')] },
      { facts: [{ chip: 'Meeting' }, { chip: 'Meeting · Sync' }] },
    ],
    [
      { reportBack: `How to report back: Briefly. ${tools} Then stop.` },
      { reportBack: 'Briefly. Then stop.', canAsk: true },
    ],
    [{ reportBack: 'Briefly.' }, { reportBack: 'Briefly.', canAsk: false }],
  ])('the brief with %j', (fields, read) => {
    expect(parseHandoffBrief({ ...brief, ...fields })).toMatchObject(read);
  });

  // One bad field costs the whole brief. A brief may lack `done`, as the cases above do, but a
  // null in its place is refused.
  test.each([
    { facts: [from('rumour', 'X')] },
    { limits: [from('todo', 'X')] },
    { done: null },
    { previous: { agent: 'Codex', text: 'X' } },
  ])('no brief with %j', (fields) => {
    expect(parseHandoffBrief({ ...brief, ...fields })).toBeUndefined();
  });
});

// `ask` is stored as true on all four plans, so only the number of steps decides whether it is
// kept. "bad" is lost to its second step, whose provider can't be given a plan step although the
// hand-off test above accepts it. "none" has no steps.
test('a plan is whole or none, and asks only about a single step', () => {
  const step = {
    id: 's',
    provider: 'codex',
    agent: 'Codex',
    mac: 'Studio',
    text: 'Build',
    brief,
    startsWhen: 'Green',
  };
  const plan = (planId: string, ...steps: StoredRecord[]) => ({ version: 1, planId, ask: true, steps });
  const agentPlan = [
    plan('one', step),
    plan('bad', step, { ...step, provider: 'tovra' }),
    plan('two', step, { ...step, after: 's' }),
    plan('none'),
  ];
  // `startsWhen` is stored on each step but kept only where `after` names a step to wait for, here
  // the second of "two".
  expect(
    rowWith({ agentPlan })?.plans?.map(({ planId, ask, steps }) => [
      planId,
      ask,
      steps.map(({ startsWhen }) => startsWhen),
    ]),
  ).toEqual([
    ['one', true, [undefined]],
    ['two', undefined, [undefined, 'Green']],
  ]);
});

// Latitude 90 and longitude -180 are the edges that still count. "x" lies beyond them and "y" has
// its latitude as text, so neither uses up one of the three places. "a" loses its negative travel
// time but keeps a rating of 0.
test('a place search keeps its stored position and the first three places that are somewhere', () => {
  const place = (id: string, fields: StoredRecord = {}) => ({
    id,
    name: id,
    latitude: 90,
    longitude: -180,
    ...fields,
  });
  const found = [
    place('x', { latitude: 91 }),
    place('y', { latitude: '1' }),
    place('a', { rating: 0, travelSeconds: -1 }),
    place('b'),
    place('c'),
    place('d'),
  ];
  // The first search found nothing and isn't shown, yet the second keeps index 1. The strict
  // comparison also proves that the unknown travel mode leaves no key behind.
  const places = [
    { query: 'nothing', places: [] },
    { query: 'tea', nearUser: true, travelMode: 'fly', places: found },
  ];
  expect(rowWith({ places })?.places).toStrictEqual([
    {
      eventId: 'e0',
      index: 1,
      query: 'tea',
      nearUser: false,
      places: [place('a', { rating: 0 }), place('b'), place('c')],
    },
  ]);
});
