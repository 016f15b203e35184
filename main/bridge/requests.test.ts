/*
 * Pins down, request by request, which arguments are refused and in what words, and what a service
 * gets of those that are taken. Tables of rows feed two helpers: `refusalOf` gives the text of a
 * failure, `callOf` the call that reached a service. Both join a new bridge each time, so no row
 * sees the calls of another. The tests at the end cover what a row can't say: answers put together
 * from two services, a name that is answered and not refused, and the steps that are ticked off.
 */
import { describe, expect, test } from 'vitest';
import { joinBridge, operationAt } from './joined-bridge.fixture.ts';

const A = '0b8f5c1e-7d2a-4c3b-9e6f-1a2b3c4d5e6f';
/**
 * Upper case, and expected to reach the service just so: ids are not rewritten.
 */
const B = 'F0E1D2C3-0000-4000-8000-000000000001';
const ids = (count: number) => Array<string>(count).fill(A);
const text = (length: number) => 'x'.repeat(length);
/**
 * Twice what a message's draft may hold: `drafts.keep` refuses 4,000,001 characters under
 * `message:noriva` but takes these 8,000,000 under a `picture:` key.
 */
const SCREENSHOT = text(8_000_000);
/**
 * Only line 'm1:0' exists, so 'm1:7' is an invalid line, and 'm0' an invalid meeting.
 */
const MEETING = { meetingId: 'm1', lines: [{ id: 'm1:0' }] };

/**
 * The refusals below rest on these. Zoom is the only meeting app known, so 'com.unknown' and
 * '/etc/passwd' are turned down. `quoteToNotes` answers false for 'Too late', which the handler
 * turns into a refusal of its own. `learn.after` hands back the pending answer, so that a request
 * wrapped in it still ends with what its service said.
 */
const answers = {
  'core.getStatus': () => ({ meetingApps: [{ bundleId: 'us.zoom', path: '/Applications/zoom.app' }] }),
  'liveMeeting.current': () => MEETING,
  'liveMeeting.quoteToNotes': (_meeting: unknown, words: unknown) => words !== 'Too late',
  'learn.after': (_step: unknown, pending: unknown) => pending,
};

/**
 * Gives 'taken' when nothing fails, so a row whose arguments pass by mistake shows that word in
 * place of the refusal it expected.
 */
async function refusalOf(channel: string, args: readonly unknown[]): Promise<string> {
  const { bridge } = joinBridge({ answers });
  return operationAt(
    bridge,
    channel,
  )(...args).then(
    () => 'taken',
    ({ message }: Error) => message,
  );
}

/** The last call: what came before it only looked at something. */
async function callOf(channel: string, args: readonly unknown[]): Promise<unknown> {
  const { bridge, calls } = joinBridge({ answers });
  await operationAt(bridge, channel)(...args);
  // `learn.after` is called with a service's answer still pending, so it is recorded after that
  // service and would otherwise be taken for the last call.
  return calls.findLast(([operation]) => operation !== 'learn.after');
}

type Refused = [channel: string, args: unknown[], text: string];
type Taken = [channel: string, args: unknown[], call: unknown[]];

describe('is refused', () => {
  // Sizes lie just past a limit: a name part of 257 characters against 256, and a photo of
  // 2,097,153 bytes against 2 × 1024 × 1024 = 2,097,152. A sign-in generation of '3' fails by its
  // type and 2.5 by its value, each in its own words. 'toString' is tried as a provider because
  // plain objects inherit that name. The history row has two odd fields, and its text shows that
  // the limit is judged first.
  test.each<Refused>([
    ['auth.sendEmailCode', ['mika@example'], 'Invalid email address.'],
    ['auth.sendEmailCode', [`${text(250)}@b.cd`], 'Invalid email address.'],
    ['auth.submitEmailCode', ['12345'], 'Invalid code.'],
    ['auth.submitAccountFields', [['password'], 1], 'Invalid account fields.'],
    ['auth.submitAccountFields', [{ first_name: 5, nickname: 'B' }, 1], 'Invalid account field.'],
    ['auth.submitAccountFields', [{ first_name: 'A' }, '3'], 'Invalid sign-in generation.'],
    ['auth.submitAccountFields', [{ first_name: 'A' }, 2.5], 'Invalid sign-in.'],
    ['auth.signInWithBrowser', ['toString'], 'Invalid provider.'],
    ['account.setName', [text(257), ''], 'Invalid name.'],
    ['account.setPhoto', [new Uint8Array(2_097_153), 'data:image/jpeg;base64,AA=='], 'Invalid photo.'],
    ['account.setPhoto', [new Uint8Array(1), 'data:image/png;base64,AA=='], 'Invalid photo.'],
    ['account.transcriptionLanguage.set', ['en-US'], 'Invalid language.'],
    ['account.memory.save', [{ intent: 'save_view', parts: [{ content: 5 }] }], 'Invalid memory passage.'],
    ['account.memory.addImported', [{ about: [], instructions: [''] }], 'Invalid instructions.'],
    ['account.audio.set', [{}], 'Invalid audio choice.'],
    ['general.setShortcut', ['close', 5], 'Invalid shortcut.'],
    ['reportProblem.send', [{ message: '  ', screenshot: null }], 'Invalid report.'],
    ['reportProblem.send', [{ message: 'It broke.' }], 'Invalid screenshot.'],
    ['layout.set', [{ sidebar: '236', list: 360, pane: null }], 'Invalid layout.'],
    ['window.setTabs', [{ tabs: [{ route: { section: 'settings' } }], active: 0 }], 'Invalid tabs.'],
    ['window.setSidebarRail', ['off'], 'Invalid state.'],
    ['drafts.keep', ['message:noriva', text(4_000_001)], 'Invalid draft.'],
    ['window.showMenu', [[{ id: 'a', label: '' }]], 'Invalid menu.'],
    ['app.openExternal', ['http://example.com'], 'Only https links open outside Noriva.'],
    ['dictation.ring', ['pair'], 'Invalid ring action.'],
    ['dictation.history.list', [{ limit: 201, cursor: 'x' }], 'Invalid limit.'],
    ['dictation.setPrefs', [{ cleanup: 'heavy' }], 'Invalid dictation settings.'],
    ['threadOrder.change', [{ kind: 'move', ids: ids(2), place: 1, section: null }], 'Invalid place.'],
    ['threadOrder.change', [{ kind: 'move', ids: ids(1), pinned: false, section: null }], 'Invalid group.'],
    ['threadOrder.change', [{ kind: 'move', ids: ids(1) }], 'Invalid id.'],
    ['threadOrder.change', [{ kind: 'rename', id: A, name: '  ' }], 'Invalid section name.'],
  ])('for the account or a window: %s', async (channel, args, refusal) => {
    expect(await refusalOf(channel, args)).toBe(refusal);
  });

  // Where several arguments are wrong, the text fixes the order of the checks: `pinSessions` and
  // `setTodoDone` refuse 'yes' before they look at the bad id. A list for deletion must hold 1 to
  // 200 ids, so both none and 201 fail. A field that is present but undefined counts as no change,
  // as `{ title: undefined }` shows. An empty note is refused, though null, which a later table
  // sends, is taken.
  test.each<Refused>([
    ['library.activityCaptures', [], 'Invalid options.'],
    ['library.markRead', [A, '2026-03-01T09:30:00Z'], 'Invalid reply time.'],
    ['library.deleteSessions', [[]], 'Invalid ids.'],
    ['library.deleteSessions', [ids(201)], 'Invalid ids.'],
    ['library.pinSessions', [['no id'], 'yes'], 'Invalid pin.'],
    ['library.setMainChat', ['New'], 'Invalid id.'],
    ['library.shareSession', [A, { transcript: undefined }], 'Invalid share.'],
    ['library.rateReply', [A, 't1', { rating: 'up', comment: '' }], 'Invalid rating.'],
    ['library.rateReply', [A, 't1', { rating: 'down', reason: 'rude' }], 'Invalid reason.'],
    ['library.search', [text(501)], 'Invalid search query.'],
    ['library.listTodos', [['open', 'late']], 'Invalid to-do state.'],
    ['library.setTodoDone', ['no id', 'yes'], 'Invalid state.'],
    ['library.updateTodo', [A, { title: undefined }], 'Invalid to-do change.'],
    ['library.updateTodo', [A, { due: '1 March', status: 'done' }], 'Invalid due date.'],
    ['library.updateTodo', [A, { note: '' }], 'Invalid note.'],
    ['library.updateTodo', [A, { tags: ['a', 'b', 'c', 'd'] }], 'Invalid tags.'],
    [
      'library.updateTodo',
      [A, { attach: [{ id: A, name: 'a', mime: 'b', bytes: 0 }] }],
      'Invalid attachment.',
    ],
    ['library.createTodo', ['Buy milk', { parentId: null }], 'Invalid to-do change.'],
    ['library.setTodoOwner', [A, { kind: 'speaker', speakerNo: 0 }], 'Invalid owner.'],
    ['library.askNorivaTodo', [A, {}], 'Invalid confirmation.'],
    ['library.startProposals', [[{ proposalId: A, rev: 0, itemId: A, cardEventId: A }]], 'Invalid row.'],
    ['library.editProposal', [A, 1, { status: 'x' }], 'Invalid edit.'],
    ['library.editProposal', [A, 1, { removeLines: Array(21).fill('d1') }], 'Invalid edit.'],
    ['library.tagSessions', [ids(1), { add: [] }], 'Invalid tags.'],
    ['library.gone', [[{ kind: 'tag', id: A }]], 'Invalid reference kind.'],
    ['todoSettings.reorder', [[{ id: 'a', sortOrder: 1.5 }]], 'Invalid order.'],
    ['people.update', [A, { displayName: ' ', blocked: 1 }], 'Invalid name.'],
    ['people.setLineSpeakers', [A, { lines: undefined, eventIds: ['e'], personId: A }], 'Invalid lines.'],
    ['contacts.answer', ['', 'yes'], 'Invalid answer.'],
    ['contacts.share', [{ recipientPersonId: A, title: 'x', context: 5 }], 'Invalid context.'],
  ])('for the library: %s', async (channel, args, refusal) => {
    expect(await refusalOf(channel, args)).toBe(refusal);
  });

  // A blank message is refused when nothing goes with it; the next table has blank ones that pass
  // beside a reply or a to-do. 22 paths are one more than `MAX_CHECK_FILES`, which is 20 + 1.
  // 'tovra' can't start a thread or take a step of a plan, yet `createConversation` accepts it.
  // The row with 'Too late' has valid arguments and is refused only after its service answered.
  test.each<Refused>([
    ['chat.send', [undefined, '   '], 'Invalid message.'],
    ['chat.send', [undefined, 'Hi', { composition: { v: 1 } }], 'Invalid message.'],
    ['conversation.renew', [A, 'now'], 'Invalid now.'],
    ['core.setMeetingApp', ['com.unknown', 'always'], 'Invalid app.'],
    ['core.meetingAppIcon', ['/etc/passwd'], 'Invalid path.'],
    ['core.setMeetingDevices', [{ microphone: 5, meetingAudio: 'all' }], 'Invalid devices.'],
    ['liveMeeting.editNotes', ['m0', -1, 'Hi'], 'Invalid meeting.'],
    ['liveMeeting.addToNotes', ['m1', 'm1:7'], 'Invalid line.'],
    ['liveMeeting.quoteToNotes', ['m1', 5, 'yesterday'], 'Invalid time.'],
    [
      'liveMeeting.quoteToNotes',
      ['m1', 'Too late', '2026-03-01T09:30:00Z'],
      'Nothing was added to the notes.',
    ],
    ['files.attachSession', ['no id', { kind: 'library', fileId: A }], 'Invalid file.'],
    ['files.attach', [[{ kind: 'path', path: 'notes.txt' }]], 'Invalid path.'],
    ['files.saveTexts', [[{ name: '../a', text: '' }]], 'Invalid file name.'],
    ['connectors.search', ['ab'], 'Invalid search.'],
    ['connectors.authorize', ['Gmail', 'yes'], 'Invalid request.'],
    ['connectors.finishAuthorization', ['no id', 'Gmail', { expiresAt: 'soon' }], 'Invalid expiry.'],
    ['activity.shareRecap', [new Uint8Array([255, 216]), 'noriva-2026-01-02.png'], 'Invalid picture.'],
    ['places.map', [{ index: 32, width: 100, theme: 'dark', sessionId: 'x' }], 'Invalid map request.'],
    ['agents.send', ['no id', 'Hi', { clientMessageId: text(101) }], 'Invalid message id.'],
    ['agents.send', [A, '  '], 'Invalid message.'],
    [
      'agents.send',
      [
        A,
        'Hi',
        {
          sources: [
            { kind: 'session', id: A },
            { kind: 'file', id: A },
          ],
        },
      ],
      'Invalid sources.',
    ],
    ['agents.startThread', [{ provider: 'tovra' }], 'Invalid agent.'],
    ['agents.startThread', [{ provider: 'codex', words: 'Hi' }], 'Invalid request.'],
    ['agents.approvePlan', ['p', {}, true, 5, { s1: 'tovra' }], 'Invalid agent.'],
    ['agents.setTool', ['no id', 'plugin', 'x', true], 'Invalid tool.'],
    ['agents.stop', [A, 't1', { withdraw: true, for: 't1' }], 'Invalid stop.'],
    ['agents.setOptions', [A, { model: 'm', effort: 'e' }], 'Invalid change.'],
    ['agents.answer', [A, 'r1', { payloadHash: 'h', answers: { q1: [] } }], 'Invalid answers.'],
    ['agents.attachments.check', [Array(22).fill('/a')], 'Invalid paths.'],
    ['agents.attachments.pick', ['agent'], 'Invalid destination.'],
    ['agents.setPaused', ['gemini', 'yes'], 'Invalid state.'],
    ['agents.signIn', ['tovra'], 'Invalid agent.'],
    ['agents.renameMac', ['mini', '  '], 'Invalid name.'],
    [
      'automations.create',
      [{ prompt: 'x', timezone: 'UTC', at: '2026-03-01T09:30', trigger: 'x' }],
      'Invalid timing.',
    ],
    ['automations.update', [A, { timezone: 'UTC' }], 'Invalid timing.'],
  ])('for chats, agents and files: %s', async (channel, args, refusal) => {
    expect(await refusalOf(channel, args)).toBe(refusal);
  });
});

// Shows what is made of arguments before a service gets them. Text is trimmed, and optional fields
// that don't fit are dropped without a refusal, as with `accepted: 'yes'` and `covered: 'yes'`.
// Points are rounded, 9.5 to 10 and 19.6 to 20, while a point at -1 is left out whole. In frames,
// halves go away from zero: 0.5 becomes 1 and -2.5 becomes -3, where `Math.round` would give -2.
// The address comes back as the URL parser writes it, in lower case and without the default port
// 443.
test.each<Taken>([
  // A screenshot of a large screen.
  ['drafts.keep', [`picture:${A}`, SCREENSHOT], ['drafts.keep', 3, `picture:${A}`, SCREENSHOT]],
  ['account.setName', [' Mika ', ''], ['profile.setName', 'Mika', '']],
  ['account.vocabulary.add', [''], ['account.vocabulary.add', '']],
  ['library.setMainChat', ['new'], ['library.setMainChat', 'new', undefined]],
  // A person is asked for one folder, however many files go there.
  ['files.download', [ids(201)], ['files.download', ids(201)]],
  [
    'library.updateTodo',
    [A, { note: null, title: ' Call ' }],
    ['library.updateTodo', A, { note: null, title: 'Call' }],
  ],
  [
    'library.rateReply',
    [A, 't1', { rating: 'down', comment: '  ' }],
    ['library.rateReply', A, 't1', { rating: 'down' }],
  ],
  ['library.gone', [[]], ['library.gone', []]],
  [
    'people.setLineSpeakers',
    [A, { lines: [{ eventId: 'e', speakerNo: null }] }],
    ['people.setLineSpeakers', A, { lines: [{ eventId: 'e', speakerNo: null }] }],
  ],
  ['connectors.search', [' 😀😀😀 '], ['connectors.search', '😀😀😀']],
  ['app.openExternal', ['HTTPS://Example.com:443'], ['openExternal', 'https://example.com/']],
  ['files.share', [B, { x: 9.5, y: 19.6, z: 1 }], ['files.share', B, { x: 10, y: 20 }]],
  ['files.share', [A, { x: -1, y: 5 }], ['files.share', A, undefined]],
  [
    'chat.send',
    [undefined, '   ', { replyTo: { messageId: A }, accepted: 'yes' }],
    ['chat.send', undefined, '', { replyTo: { messageId: A } }],
  ],
  ['chat.stop', [A, ''], ['chat.stop', A, undefined]],
  [
    'agents.send',
    [A, ' ', { mode: 'do', interject: 'yes', todo: { id: A, title: 'T' } }],
    ['agents.send', A, '', { todo: { id: A, title: 'T' } }],
  ],
  [
    'agents.createConversation',
    ['tovra', 'abc'],
    ['agents.createConversation', 'tovra', undefined, undefined, undefined, undefined],
  ],
  [
    'agents.approvePlanWithAgents',
    ['p', { __proto__: null, s1: [] }, { s1: 'claude' }],
    ['agents.approvePlan', 'p', { s1: [] }, undefined, { s1: 'claude' }, undefined],
  ],
  ['agents.refreshUsage', [], ['core.refreshUsage']],
  ['agents.renameFolder', ['/code', ''], ['agents.renameFolder', '/code', '']],
  [
    'automations.create',
    [{ title: ' ', prompt: ' Sum up ', timezone: 'UTC', recurrence: 'weekly:fri:17:30' }],
    ['automations.createAutomation', { prompt: 'Sum up', timezone: 'UTC', recurrence: 'weekly:fri:17:30' }],
  ],
  ['files.htmlFrame', [null], ['htmlFrame', 3, null]],
  [
    'files.htmlFrame',
    [
      {
        source: { kind: 'file', fileId: A },
        bounds: { x: 0.5, y: 0, width: 100, height: 50 },
        contentBounds: { x: -2.5, y: 0, width: 200, height: 50 },
        covered: 'yes',
      },
    ],
    [
      'htmlFrame',
      3,
      {
        source: { kind: 'file', fileId: A },
        bounds: { x: 1, y: 0, width: 100, height: 50 },
        contentBounds: { x: -3, y: 0, width: 200, height: 50 },
      },
    ],
  ],
])('%s reaches its service with what was made of its arguments', async (channel, args, call) => {
  // `toEqual` passes over fields that are undefined and doesn't compare prototypes. A dropped
  // field may thus be absent or undefined, and the object without a prototype matches a plain one.
  // The number of arguments does count, so a trailing undefined has to stand in its row.
  expect(await callOf(channel, args)).toEqual(call);
});

test('a composed message of nothing but files passes while they are still to go up', async () => {
  // Its only text is a blank, so it says nothing by itself: refused alone, and taken once `files`
  // brings something to send.
  const composition = { v: 1, parts: [{ kind: 'text', text: ' ' }], quotes: [] };
  const file = { kind: 'path', path: '/tmp/notes.txt' };
  expect(await refusalOf('agents.send', [A, '', { composition }])).toBe('Invalid message.');
  const call = await callOf('agents.send', [A, '', { composition, files: [file] }]);
  expect(call).toEqual(['agents.send', A, '', { composition, files: [file] }]);
});

test('a plan may have a step of any name', async () => {
  // Parsed from JSON, since `__proto__` in an object literal would set the prototype and make no
  // field. The result is compared as text for the same reason: `JSON.stringify` writes only an
  // object's own fields.
  const exclusions = JSON.parse('{ "__proto__": ["d1"] }');
  const call = await callOf('agents.approvePlan', ['p', exclusions]);
  expect(JSON.stringify(call)).toContain('{"__proto__":["d1"]}');
});

test('a search finds dictations too, newest first', async () => {
  const hit = (id: string, createdAt: string) => ({ id, createdAt });
  const { bridge, calls } = joinBridge({
    answers: {
      'library.search': () => [hit('a', '2026-03-02'), hit('b', '2026-03-01')],
      'dictation.history.search': () => [hit('c', '2026-03-03'), hit('d', '2026-03-02')],
    },
  });
  // 'a' and 'd' have the same date, and the library's hit stays ahead of the dictation's. Both
  // services are asked for the trimmed words.
  expect((await bridge.library.search(' plan ')).map(({ id }) => id)).toEqual(['c', 'a', 'd', 'b']);
  expect(calls).toEqual([
    ['library.search', 'plan'],
    ['dictation.history.search', 'plan'],
  ]);
});

test('a name that can’t be a file’s is an answer, not a failure', async () => {
  const { bridge, calls } = joinBridge();
  // Trimmed, this is '..', which no file can be called. The page gets a value to act on, and the
  // calls below show that only the second rename went to the service.
  await expect(bridge.library.renameFile(A, '  .. ')).resolves.toBe('invalid-name');
  await bridge.library.renameFile(A, ' report.txt ');
  expect(calls).toEqual([['library.renameFile', A, 'report.txt']]);
});

describe('the first steps', () => {
  // Each row gives the request, the step it should tick, an answer that means something has
  // started, and one that means it hasn't. A conversation that begins without a to-do ticks no
  // step, hence undefined.
  test.each([
    ['library.askNorivaTodo', [A], 'todo', { sessionId: A }, { confirm: null }],
    [
      'agents.createConversation',
      ['codex', {}, { id: A, title: 'T' }],
      'todo',
      { sessionId: A },
      { needsFolder: {} },
    ],
    ['agents.createConversation', ['codex'], undefined, { sessionId: A }, null],
    ['agents.startInFolder', ['codex', null], undefined, { sessionId: A }, null],
    [
      'library.startProposals',
      [[{ proposalId: A, rev: 0, itemId: A }]],
      'todo',
      { started: [1] },
      { started: [] },
    ],
  ])('%s %j ticks %s once something has started', async (channel, args, step, hasStarted, hasNot) => {
    const { bridge, calls } = joinBridge({ answers });
    await operationAt(bridge, channel)(...args);
    // The skipped third place is the pending answer; `holds` is the test that `learn.after` is
    // given to judge it by. It is called here with both sample answers, as the services of this
    // bridge return neither.
    const [, ticked, , holds] = calls.find(([operation]) => operation === 'learn.after') ?? [];
    expect(ticked).toBe(step);
    // If `learn.after` was never called, `holds` is undefined and both come out false, so the rows
    // that expect an undefined step can't pass by accident.
    expect([hasStarted, hasNot].map((answer) => typeof holds === 'function' && holds(answer))).toEqual([
      true,
      false,
    ]);
  });
});
