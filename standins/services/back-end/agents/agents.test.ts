import { beforeEach, describe, expect, it } from 'vitest';
import type { QuarroApi } from '../../../../main/account/back-end/back-end-client.ts';
import { type AgentTurn, parseTurn } from '../../../../main/conversation/events/agent-turn.ts';
import { turnOutputs } from '../../../../main/conversation/files/conversation-files.ts';
import { namedId } from '../../accounts/named-id.ts';
import { network } from '../../network.ts';
import { MIKA, type Setting, startSetting } from '../client.fixture.ts';

/**
 * Assigned anew before each test, so that neither the clock nor the messages of one test reach the
 * next.
 */
let setting: Setting;
let mika: QuarroApi;
let sessionId: string;

beforeEach(async () => {
  setting = await startSetting();
  mika = setting.clientOf(MIKA);
  ({ sessionId } = await mika.createAgentConversation({
    provider: 'claude',
    deviceId: 'device-macbook',
    clientRequestId: 'request',
  }));
});

/**
 * Events that parseTurn makes nothing of become an empty list, which flatMap drops, so the result
 * holds turns alone, in the order of the events.
 */
async function turns(): Promise<AgentTurn[]> {
  const { events } = await mika.listEvents(sessionId);
  return events.flatMap((event) => parseTurn(event) ?? []);
}

const statuses = async () => (await turns()).map(({ status }) => status);
/**
 * The clientMessageId is what makes two sends the same message, so tests repeat it to stand for a
 * retry. What is in rest goes beside the text, such as interject.
 */
const send = (clientMessageId: string, text = 'Rename the column', rest = {}) =>
  mika.sendAgentMessage(sessionId, { clientMessageId, text, ...rest });

describe('a message', () => {
  it('is worked on step by step, once however often it is sent', async () => {
    await send('m1');
    // The same id again must not add a turn, so the list below has one entry and not two.
    await send('m1');
    expect(await statuses()).toEqual(['queued']);
    setting.clock.pass(1_500);
    expect(await turns()).toMatchObject([{ status: 'running', items: [{ status: 'in_progress' }] }]);
    // The times add up: 1.5 seconds after sending the first step is under way, at 4.5 there are
    // two, and by 14.5 the turn is over.
    setting.clock.pass(3_000);
    expect((await turns())[0]?.items).toHaveLength(2);
    setting.clock.pass(10_000);
    expect(await turns()).toMatchObject([{ status: 'completed', checkpointed: 1 }]);
    expect((await mika.getSession(sessionId)).replyAt).toBeDefined();
  });

  it('waits for the one before it, and can be taken back until then', async () => {
    await send('m1');
    await send('m2');
    setting.clock.pass(1_500);
    expect(await statuses()).toEqual(['running', 'queued']);
    const [running, waiting] = await turns();
    // Withdrawing is for messages that haven't begun. The running one is refused with 409 here and
    // stopped without withdraw further down.
    await expect(mika.stopAgentTask(running?.taskId ?? '', { withdraw: true })).rejects.toThrow(
      '409 message_started',
    );
    // Taken back while the first turn still runs. With that one stopped first, this message would
    // no longer have anything to wait for.
    await mika.stopAgentTask(waiting?.taskId ?? '', { withdraw: true });
    await mika.stopAgentTask(running?.taskId ?? '');
    expect(await turns()).toMatchObject([{ status: 'stopped', stopConfirmed: true }, { withdrawn: true }]);
  });

  it('names its thread, once', async () => {
    await send('m1', '@[todo:t1] Rename the column, and tell me what depends on it');
    // The mention in front is left out of the title, and the rest is cut to 39 characters and an
    // ellipsis, 40 in all.
    expect((await mika.getSession(sessionId)).title).toBe('Rename the column, and tell me what dep…');
    await send('m2', 'Thank you');
    expect((await mika.getSession(sessionId)).title).toMatch(/^Rename/);
  });

  it('goes into the turn that runs when it is to', async () => {
    await send('m1');
    setting.clock.pass(1_500);
    expect(await send('m2', 'And the test', { interject: true })).toEqual({ steered: true });
    // A repeat gets the same answer as the first send, but the turn must still hold a single
    // notice.
    expect(await send('m2', 'And the test', { interject: true })).toEqual({ steered: true });
    const [turn] = await turns();
    expect(turn?.items.filter(({ type }) => type === 'notice')).toHaveLength(1);
  });

  it('waits for a computer that is away', async () => {
    const computers = setting.services.accountOf(MIKA).computers;
    // Puts changed copies in a new list, so that the saved list keeps its online records and can
    // simply be put back later.
    setting.services.accountOf(MIKA).computers = computers.map((each) => ({ ...each, online: false }));
    await send('m1');
    setting.clock.pass(20_000);
    expect(await statuses()).toEqual(['offline']);
    setting.services.accountOf(MIKA).computers = computers;
    // Asks once with the computer back and the clock unmoved, before the 20 seconds pass. The
    // turns it gives aren't needed.
    await turns();
    setting.clock.pass(20_000);
    expect(await statuses()).toEqual(['completed']);
  });
});

it('goes on only after the right answer to what the agent asks', async () => {
  await send('m1', 'Push it');
  // Three times as long as other turns here need to complete, yet this one still waits, because it
  // has asked for permission.
  setting.clock.pass(60_000);
  const [turn] = await turns();
  // The hash ties the answer to the very request that was shown: another hash is refused, even
  // with a valid option.
  const { id = '', payloadHash = '' } = turn?.request ?? {};
  await expect(mika.answerAgentRequest(id, { payloadHash: 'other', optionId: 'allow' })).rejects.toThrow(
    '400 invalid_answer',
  );
  await mika.answerAgentRequest(id, { payloadHash, optionId: 'allow' });
  // A request takes one answer. The same one again is a conflict, not a silent success.
  await expect(mika.answerAgentRequest(id, { payloadHash, optionId: 'allow' })).rejects.toThrow('409');
  setting.clock.pass(20_000);
  expect(await statuses()).toEqual(['completed']);
});

it('puts files back once, as the preview said', async () => {
  await send('m1');
  setting.clock.pass(20_000);
  const [turn] = await turns();
  const taskId = turn?.taskId ?? '';
  const preview = await mika.previewAgentUndo(sessionId, taskId);
  expect(preview).toMatchObject({ tasks: [{ taskId, restore: 1, skip: 0 }] });
  // The scope comes from the preview and says what the user agreed to. One that doesn't match is
  // refused before any file is put back.
  await expect(mika.undoAgentTurn(sessionId, taskId, 'other')).rejects.toThrow('409 undo_scope_changed');
  await mika.undoAgentTurn(sessionId, taskId, preview?.scope);
  expect((await turns())[0]?.undone).toMatchObject({ files: 1 });
  await expect(mika.undoAgentTurn(sessionId, taskId)).rejects.toThrow('409 already_undone');
});

it('shows a page that an agent made, with the picture beside it', async () => {
  // Reads a conversation that the setting already contains, not the one made before each test.
  const { events } = await mika.listEvents(namedId('slow tests'));
  const [page] = events.flatMap((event) => turnOutputs(parseTurn(event)?.items));
  const { state, url = '' } = await mika.getAgentOutputUrl(page?.id ?? '');
  expect(state).toBe('stored');
  expect(await mika.downloadText(url, 1_000)).toContain('<img src="test-times.svg"');
  // The picture's address is resolved against the page's, as a browser does with the relative src.
  // The 4 limits the download to its first four characters.
  expect(await mika.downloadText(new URL('test-times.svg', url).href, 4)).toBe('<svg');
  expect((await network.fetch(new URL('other.svg', url))).status).toBe(404);
  await expect(mika.getAgentOutputUrl('unknown')).rejects.toThrow('404 output_not_found');
});

it('runs the steps of a plan one after another', async () => {
  const step = { provider: 'claude', status: 'pending', deviceId: 'device-macbook' };
  setting.services.accountOf(MIKA).plans.push({
    id: 'plan',
    sessionId: namedId('main chat'),
    status: 'proposed',
    steps: [
      { ...step, id: 's1', title: 'Look' },
      { ...step, id: 's2', title: 'Write', after: 's1' },
    ],
  });
  // Gives the step statuses of the first plan. The trip through JSON yields an untyped value,
  // whose steps can be read without narrowing the client's type.
  const progress = async () => {
    const [plan] = (await mika.readDesktopFleet()).plans;
    return JSON.parse(JSON.stringify(plan)).steps.map(({ status }: { status: string }) => status);
  };
  await mika.approvePlan('plan', {});
  await expect(mika.approvePlan('plan', {})).rejects.toThrow('409 plan_closed');
  // Approving starts s1 at once, while s2 waits for it. After 20 seconds s1 is done and the next
  // read finds s2 queued, so s2 needs another 20.
  expect(await progress()).toEqual(['queued', 'waiting']);
  setting.clock.pass(20_000);
  expect(await progress()).toEqual(['completed', 'queued']);
  setting.clock.pass(20_000);
  expect(await progress()).toEqual(['completed', 'completed']);
});
