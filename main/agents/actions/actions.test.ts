/*
 * Puts the user's actions on agents' work through replies that succeed, refuse or get lost, and
 * checks the value, the message or the request that comes of it. startAgentWork gives a test its
 * own account and conversation, and meddle sets the reply for the routes that match a pattern, so
 * it has to come before the call it is meant for. A reply that takes pass can let the request
 * through first and spoil only the answer. Plans and chains are built here straight from the api,
 * while the rest goes through sends.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { chooseLanguage } from '../../../catalogs/app-language.ts';
import { turnMetadata } from '../../conversation/events/session-event.ts';
import { cutOff, refusal } from '../../library/library.fixture.ts';
import { HERE, startAgentWork } from '../agent-work.fixture.ts';
import type { PlanRecord } from '../messages/plan-record.ts';
import { createAgentChains } from './agent-chains.ts';
import { createAgentPlans } from './agent-plans.ts';

const ACTIONS = /\/agents\/desktop\//;
const ANSWER = { payloadHash: 'h', optionId: 'allow' };
const NO_PREVIEW = "Couldn't preview the changes. Try again.";
const says = (body: object) => () => Response.json(body);
/**
 * Without a code the reply is a bare status with an empty body. The cases need both kinds: a bare
 * 404 to a preview gives undefined, while a 404 with task_not_found gives a text of its own.
 */
const refuses = (status: number, code?: string) => () =>
  code ? refusal(status, code) : new Response('', { status });

test('each answer of the back end becomes an outcome, or words for the user', async () => {
  const { sends, chat, meddle } = await startAgentWork();
  const stop = () => sends.stop(chat, 't', { withdraw: true });
  const preview = () => sends.previewUndo(chat, 't');
  const undo = () => sends.undo(chat, 't', 's');
  const answer = () => sends.answer(chat, 'r', ANSWER);
  const answerInWords = () => sends.answer(chat, 'r', { payloadHash: 'h', answers: { q: ['The old one'] } });
  const undoChange = () => sends.undoChange(chat, HERE, 'c');
  // Fits task t, the one that preview asks about. The copies below change either the task to u or
  // restore to -1, and one such change is enough to turn the preview down.
  const fine = { scope: 's', tasks: [{ taskId: 't', restore: 1, skip: 0 }], more: 1 };

  // Act, reply and expected outcome. One status can end differently by its code: a bare 409 to an
  // answer that picks an option resolves, while a 409 with device_offline fails. The code
  // constructor is a name that plain objects inherit, and it has to end in the general text, not
  // in whatever a careless lookup would find.
  const cases: [() => Promise<unknown>, () => Response, unknown][] = [
    [stop, refuses(409, 'message_started'), 'started'],
    [stop, refuses(409, 'other'), "Couldn't stop it. Try again."],
    [() => sends.remind(chat, 't'), refuses(409), 'There is no time to remind you of.'],
    [() => sends.tryNow(chat, 't'), refuses(409), undefined],
    [() => sends.tryNow(chat, 't'), refuses(400), "Couldn't send it now. Try again."],
    [() => sends.stopBackground(chat, 't'), says({ stopping: ['u'] }), false],
    [() => sends.redeliver(chat, 't'), cutOff, "Couldn't deliver it again. Try again."],
    [answer, refuses(409), undefined],
    [answer, refuses(409, 'device_offline'), "Couldn't send your answer. Try again."],
    [answerInWords, refuses(409), 'late'],
    [answer, refuses(400, 'invalid_answer'), "That isn't an answer this request takes. Answer it again."],
    [answer, cutOff, "Couldn't send your answer. Try again."],
    [preview, says(fine), fine],
    [preview, says({ ...fine, tasks: [{ taskId: 'u', restore: 1, skip: 0 }] }), NO_PREVIEW],
    [preview, says({ ...fine, tasks: [{ taskId: 't', restore: -1, skip: 0 }] }), NO_PREVIEW],
    [preview, refuses(409, 'device_unsupported'), undefined],
    [preview, refuses(404), undefined],
    [preview, refuses(409, 'device_timeout'), NO_PREVIEW],
    [preview, refuses(404, 'task_not_found'), "Couldn't find that message."],
    [undo, refuses(409, 'undo_scope_changed'), 'scope_changed'],
    [undo, refuses(409, 'device_offline'), 'Mika’s MacBook is offline. Try again when it is back.'],
    [undo, refuses(409, 'constructor'), "Couldn't undo the changes. Try again."],
    [undo, cutOff, "Couldn't reach Noriva. Check the files before trying again."],
    [
      () => sends.listTools('unknown'),
      refuses(409, 'device_failed'),
      "Your computer couldn't do that. Try again.",
    ],
    [() => sends.setTool(chat, 'mcp', 'x', true), refuses(400), "Couldn't change that. Try again."],
    [
      () => sends.reviewTargets(chat),
      refuses(409, 'device_unsupported'),
      'Update Noriva on Mika’s MacBook to review changes.',
    ],
    [undoChange, says({ status: 'ok', deleted: true }), { status: 'ok', kind: 'deleted', path: '' }],
    [undoChange, says({ code: 'changed_since' }), { status: 'refused', code: 'changed_since' }],
    [undoChange, says({ code: 'other' }), "Couldn't undo it."],
    [undoChange, cutOff, "Couldn't reach Mika’s MacBook. Try again."],
  ];
  const outcomes = [];
  // The cases run one after another because they set the reply for the same routes. A rejection is
  // reduced to its message, so the table compares returned values and thrown texts alike.
  for (const [act, reply] of cases) {
    meddle(ACTIONS, reply);
    outcomes.push(await act().catch(({ message }) => message));
  }
  expect(outcomes).toEqual(cases.map(([, , outcome]) => outcome));
});

test.each([
  ['back end', cutOff],
  ['computer', refuses(409, 'device_timeout')],
])(
  'an answer that got there, though the %s did not say so, is not late when it is given again',
  async (_, lost) => {
    const { sends, chat, meddle } = await startAgentWork();
    const say = (words: string) =>
      sends.answer(chat, 'r', { payloadHash: 'h', answers: { q: [words] } }).catch(() => 'failed');
    meddle(ACTIONS, lost);
    expect(await say('The old one')).toBe('failed');
    meddle(ACTIONS, refuses(409));
    // The new words go first, to show that their refusal doesn't wipe out what is remembered of
    // the old ones. A bare 409 then means late for words that weren't tried before, and success
    // for those whose reply was lost.
    expect([await say('The new one'), await say('The old one')]).toEqual(['late', undefined]);
  },
);

test('an answer that the conversation shows has arrived, though nobody said so', async () => {
  const { sends, chat, account, clock, library, meddle } = await startAgentWork();
  await sends.send(chat, 'Add the tides', { mode: 'plan', accepted: true });
  clock.pass(2_000);
  await library.syncChat(chat, true);
  const { request } = account.turns.find(({ sessionId }) => sessionId === chat) ?? expect.unreachable();
  const { id = '', payloadHash = '' } = request ?? {};
  // The request goes through before the connection is cut, so the answer is recorded and only its
  // reply is lost. A cut without pass would leave nothing in the conversation to find.
  meddle(/answer$/, (_, pass) => pass().then(cutOff));
  const answer = { payloadHash, optionId: 'deny', text: 'Only the spring tides' };
  expect(await sends.answer(chat, id, answer)).toBeUndefined();
});

test('words that got no answer are not taken for those that the phone has given', async () => {
  const { sends, chat, account, clock, library, meddle } = await startAgentWork();
  await sends.send(chat, 'Add the tides', { mode: 'plan', accepted: true });
  clock.pass(2_000);
  await library.syncChat(chat, true);
  const turn = account.turns.find(({ sessionId }) => sessionId === chat) ?? expect.unreachable();
  const { id = '', payloadHash = '' } = turn.request ?? {};
  meddle(/answer$/, async (_, pass) => {
    await pass();
    // Rewrites the recorded decision as one made on the phone, before the reply is lost. Option
    // and words still match those sent from here, so the surface is what keeps them from counting
    // as this answer.
    for (const item of turn.items)
      if (item.type === 'notice' && item.notice.decision) item.notice.decision.surface = 'phone';
    return cutOff();
  });
  const answer = { payloadHash, optionId: 'deny', text: 'Only the spring tides' };
  await expect(sends.answer(chat, id, answer)).rejects.toThrow("Couldn't send your answer. Try again.");
});

test('a turn that is over needs no stopping, however the stop crossed with its end', async () => {
  const { sends, chat, account, line } = await startAgentWork();
  await sends.send(chat, 'Work out the week', { accepted: true });
  const turn = account.turns.find(({ sessionId }) => sessionId === chat) ?? expect.unreachable();
  // Neither press may throw, although the second finds a turn that the first has already stopped.
  // Both requests are expected to go out, so the second press isn't settled without asking the
  // back end.
  for (const _press of [1, 2]) await sends.stop(chat, turn.id);
  expect(line.sentTo(/stop$/)).toHaveLength(2);
  await expect(sends.stop(chat, 'unknown')).rejects.toThrow("Couldn't stop it. Try again.");
});

test('a stop that its computer did not confirm is no end: the agent may work on', async () => {
  const { sends, chat, account, line, meddle } = await startAgentWork();
  await sends.send(chat, 'Work out the week', { accepted: true });
  await line.quiet();
  const { id } = account.turns.find(({ sessionId }) => sessionId === chat) ?? expect.unreachable();
  // The stop goes through, then the agent's task is marked as unconfirmed, and the reply claims
  // that the task has ended. That claim alone must not count as success. The mark is written onto
  // what turnMetadata returns, so it takes effect only if that is the event's own object.
  meddle(/stop$/, async (_, pass) => {
    await pass();
    for (const task of account.events[chat]?.map(turnMetadata) ?? [])
      if (task?.taskId === id && task.role === 'agent') Object.assign(task, { stopConfirmed: false });
    return refusal(409, 'task_ended');
  });
  await expect(sends.stop(chat, id)).rejects.toThrow("Couldn't stop it. Try again.");
});

test('a failure is told in the language of the application', async () => {
  const { sends, chat, meddle } = await startAgentWork();
  // Registered before the switch, so that the language, which the module shares between tests, is
  // put back even when an expectation fails.
  onTestFinished(() => chooseLanguage('en-US'));
  chooseLanguage('ja-JP');
  meddle(ACTIONS, refuses(400));
  await expect(sends.setTool(chat, 'mcp', 'x', true)).rejects.toThrow(/^変更/);
  await expect(sends.reviewTargets(chat)).rejects.toThrow(/ブランチ/);
});

test('the daemon takes the answer to a request that it shows, but never one for the product AI', async () => {
  const { sends, chat, core, line } = await startAgentWork();
  core.answerRequest.mockReturnValue(true);
  await sends.answer(chat, 'here', ANSWER);
  // The daemon would accept this one too, since its mock answers true to whatever it is asked. The
  // last argument is what sends the answer to the back end instead.
  await sends.answer(chat, 'own', ANSWER, true);
  expect(line.sentTo(/answer$/).map(({ route }) => route)).toEqual([
    'POST /agents/desktop/requests/own/answer',
  ]);
});

test('a plan is approved with only the choices that were made, and shown only under the same sign-in', async () => {
  const { api, account, chat, signIn, bodiesTo } = await startAgentWork();
  const steps = [{ id: 's', provider: 'claude', status: 'proposed' }];
  account.plans.push({ id: 'p', sessionId: chat, status: 'proposed', steps });
  const onPlan = vi.fn<(plan: PlanRecord) => void>();
  const plans = createAgentPlans({ api, generation: () => signIn.generation, onPlan });

  // The empty exclusions and options must not show up in the body, while the language is added
  // unasked. The plan is running after this, which is why a second approval is refused below.
  expect(await plans.approvePlan('p', {}, true, { s: 'codex' }, {})).toEqual({ remembered: true });
  expect(bodiesTo(/approve$/)).toEqual([
    { remember: true, providers: { s: 'codex' }, deviceLocale: 'en-US' },
  ]);
  await expect(plans.approvePlan('p', {})).rejects.toThrow('This plan is closed.');
  await expect(plans.runPlanStep('p', 's')).rejects.toThrow('This step is already running or done.');
  await expect(plans.runPlanStep('p', 'other')).rejects.toThrow("Couldn't do that. Try again.");
  // Not awaited yet: the generation is read as the call starts and has to change before the answer
  // arrives. The stopped plan then doesn't reach onPlan, whose one call is from the approval.
  // Awaiting here would make it two.
  const stopping = plans.stopPlan('p');
  signIn.generation += 1;
  await stopping;
  expect(onPlan.mock.calls).toMatchObject([[{ status: 'running', steps: [{ provider: 'codex' }] }]]);
});

test('a chain that is continued names every conversation that it did not reach', async () => {
  const { api, meddle, bodiesTo } = await startAgentWork();
  // Conversation b has no title, so its line falls back to Noriva. The lines keep the order of the
  // failed list, and one message carries them all.
  const chains = createAgentChains({ api, titleOf: async (id) => (id === 'a' ? 'Tides' : undefined) });
  meddle(
    ACTIONS,
    says({
      failed: [
        { to: 'a', code: 'device_removed' },
        { to: 'b', code: 'unreachable' },
      ],
    }),
  );
  await expect(chains.continueChain('c', 'm', 's')).rejects.toThrow(
    "Couldn't continue in Tides: its computer was removed. Couldn't continue in Noriva: couldn't reach it. Try again.",
  );
  expect(bodiesTo(ACTIONS)).toEqual([{ messageId: 'm', text: 'Continue', sourceSessionId: 's' }]);
});

test('a chain whose answer was lost is continued by the same message, until it has gone on', async () => {
  const { api, meddle, bodiesTo } = await startAgentWork();
  const chains = createAgentChains({ api, titleOf: async () => undefined });
  const press = (id: string) => chains.continueChain('c', id, 's').catch(() => undefined);
  meddle(ACTIONS, cutOff);
  await press('lost');
  await press('again');
  // One reply serves both routes. For activeChains, c is listed but not paused, so its kept
  // message is forgotten and later goes out under its own id. For continueChain nothing failed, so
  // later isn't kept either and last is sent as itself.
  meddle(ACTIONS, says({ causes: ['c'], paused: [], failed: [] }));
  await chains.activeChains('s');
  await press('later');
  await press('last');
  // Requests without a messageId, such as the one for the active chains, drop out here.
  const sent = bodiesTo(ACTIONS).flatMap(
    (body) => (body as { messageId?: string } | undefined)?.messageId ?? [],
  );
  expect(sent).toEqual(['lost', 'lost', 'later', 'last']);
});
