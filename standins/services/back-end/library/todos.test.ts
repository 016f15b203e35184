/*
 * Runs the to-do routes through the application's own client, so retries and refusals are seen as
 * the client reports them. Each test starts with new services, acts as Jonas or Mika, and checks
 * the answers or the rows that the account holds. Time passes only when a test moves the hand
 * clock, which is what brings on a retry and the end of a run.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { QuarroApi } from '../../../../main/account/back-end/back-end-client.ts';
import { recordOf } from '../../../../main/base/values/stored-values.ts';
import { namedId } from '../../accounts/named-id.ts';
import { JONAS, MIKA, type Setting, startSetting } from '../client.fixture.ts';

let setting: Setting;
let jonas: QuarroApi;
const milk = { id: 'milk', type: 'todo', title: 'Milk' } as const;

beforeEach(async () => {
  setting = await startSetting();
  jonas = setting.clientOf(JONAS);
});

it('makes one to-do for an id, also when its first answer was lost', async () => {
  // The request is carried out but its answer does not arrive, so the client has to ask again for
  // a to-do that exists by then.
  setting.services.disturb('POST /sessions/inbox-items', 'answer lost');
  // Not awaited here, because it settles only once the clock has been moved.
  const made = jonas.createInboxItem(milk);
  // Waits until the client has planned its retry for 500 ms ahead; moving the clock sooner would
  // pass by nothing.
  await expect.poll(() => setting.clock.untilNext()).toBe(500);
  setting.clock.pass(500);
  // The second title has no effect: the id is known, so the first row comes back as it was.
  expect(await made).toEqual(await jonas.createInboxItem({ ...milk, title: 'Butter' }));
  expect(setting.services.accountOf(JONAS).todos).toHaveLength(1);
});

it('refuses a change to an old version, and shows the present one', async () => {
  const { updatedAt } = await jonas.createInboxItem(milk);
  // This change gives the to-do a new updatedAt, which makes the one from its creation stale.
  const current = await jonas.updateInboxItem('milk', {
    payload: { due: '2026-10-06' },
    expectedUpdatedAt: updatedAt,
  });
  const stale = jonas.setInboxItemState('milk', 'done', updatedAt);
  // The refusal brings the present row along, equal to what the last change returned.
  await expect(stale).rejects.toMatchObject({ status: 412, detail: { current } });
  expect((await jonas.setInboxItemState('milk', 'done', current.updatedAt)).state).toBe('done');
});

it('puts a to-do only under one that is there', async () => {
  await jonas.createInboxItem(milk);
  const child = await jonas.createInboxItem({ ...milk, id: 'oat', parentId: 'milk' });
  expect(recordOf(child.metadata).parent).toBe('milk');
  await jonas.deleteInboxItem('milk');
  // A dismissed to-do still has its row, but no longer counts as a parent.
  await expect(jonas.createInboxItem({ ...milk, id: 'soy', parentId: 'milk' })).rejects.toThrow(
    '404 parent_not_found',
  );
  // The deleted one is still listed, and the refused `soy` has left nothing behind.
  expect((await jonas.syncInboxItems('')).map(({ state }) => state)).toEqual(['dismissed', 'open']);
});

describe('handed to the product AI', () => {
  it('is worked on once for an attempt, and done after a while', async () => {
    await jonas.createInboxItem(milk);
    const attempt = { thread: 'direct', attemptId: 'attempt' } as const;
    const { session_id } = await jonas.delegateInboxItem('milk', attempt);
    // The same attemptId gives the same session back instead of starting a second run.
    expect(await jonas.delegateInboxItem('milk', attempt)).toEqual({ session_id });
    expect(await jonas.getInboxItem('milk')).toMatchObject({
      state: 'working',
      executionSessionId: session_id,
      metadata: { delegate_attempt: { id: 'attempt', session: session_id } },
    });

    // Ten seconds on the hand clock are enough for the run to end.
    setting.clock.pass(10_000);
    expect((await jonas.getInboxItem('milk')).state).toBe('done');
    const { events } = await jonas.listEvents(session_id);
    expect(events.map(({ author }) => author)).toEqual(['user', 'quenby_agent']);
  });

  it('asks before it repeats what may have been done', async () => {
    await jonas.createInboxItem(milk);
    const [todo] = setting.services.accountOf(JONAS).todos;
    // Only narrows the type, as the to-do was created just above.
    if (todo) {
      // Written straight into the stored row, as if an earlier run had ended without anybody
      // knowing how.
      const metadata = { execution: { last_outcome: 'unknown' }, dispatch_generation: 'g1' };
      setting.services.accountOf(JONAS).todos = [{ ...todo, metadata }];
    }
    const attempt = { thread: 'direct', attemptId: 'attempt' } as const;
    await expect(jonas.delegateInboxItem('milk', attempt)).rejects.toMatchObject({
      code: 'unknown_outcome_confirmation_required',
      detail: { dispatchGeneration: 'g1' },
    });
    // The same attempt passes now: its refusal came before anything was kept under its id.
    await jonas.delegateInboxItem('milk', { ...attempt, confirmUnknown: true });
  });
});

it('edits and starts proposed work by its revision', async () => {
  // Mika's example account already holds this to-do and its proposal; nothing here creates them.
  const mika = setting.clientOf(MIKA);
  const itemId = namedId('todo release notes');
  const proposalId = namedId('proposal release notes', 7);
  const { proposal } = await mika.editProposal(itemId, { rev: 0, edit: { removeLines: ['d2'] } });
  // The edit has raised the revision from 0 to 1, so the calls below have to name 1.
  expect(proposal.rev).toBe(1);

  // Each code stands with the revision and edit that bring it about. The first names the outdated
  // 0; the other two name the present 1 and fail because of the lines they remove.
  const refused = {
    stale: [0, {}],
    unknown_line: [1, { removeLines: ['d9'] }],
    no_done_when: [1, { removeLines: ['d1'] }],
  };
  for (const [code, [rev, edit]] of Object.entries(refused)) {
    await expect(mika.editProposal(itemId, { rev: Number(rev), edit: recordOf(edit) })).rejects.toThrow(
      `409 ${code}`,
    );
  }

  // One row that can start and one that is not there: the call starts the first and reports the
  // second, instead of failing as a whole.
  const rows = [
    { itemId, proposalId, rev: 1 },
    { itemId, proposalId: 'gone', rev: 0 },
  ];
  const { started, refused: notStarted } = await mika.startProposals({ rows, via: 'tap', thread: 'direct' });
  expect(started.map((each) => each.proposalId)).toEqual([proposalId]);
  expect(notStarted).toEqual([{ proposalId: 'gone', code: 'not_open' }]);
});
