import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { CoreUsageLease } from '../../account/core-usage/page-records.ts';
import { type LocalStore, openStore } from '../../account/stores/local-store.ts';
import { type ObservationReceiverDeps, productObservationReceiver } from './observation-receiver.ts';

describe('what a page reports', () => {
  const LEASE: CoreUsageLease = { generation: 1, owner: 'lease' };
  let store: LocalStore;
  let captured: [event: string, properties: object][];
  let current: { generation: number; account?: string };
  beforeEach(() => {
    store = openStore(':memory:', Buffer.alloc(0));
    captured = [];
    current = { generation: 1, account: 'mika' };
  });
  afterEach(() => store.close());

  const receiver = (deps: Partial<ObservationReceiverDeps> = {}) => {
    const receive = productObservationReceiver({
      context: async () => ({ ...LEASE, generation: current.generation }),
      generation: () => current.generation,
      account: async () => current.account,
      analytics: { capture: (event, properties) => captured.push([event, properties]) },
      visits: async () => store,
      ...deps,
    });
    return (event: string, properties: object, lease: unknown = LEASE) =>
      receive(7, lease, { event, properties });
  };
  const visit = (session: string, id: string) => ({ session_id: session, detail_visit_id: id });

  test('tells when somebody comes back to a recording, once for each visit', async () => {
    const receive = receiver();
    for (const id of ['v1', 'v2', 'v2']) await receive('recording.detail_viewed', visit('s1', id));
    await receive('recording.detail_viewed', { session_id: 's1' });
    expect(captured.filter(([event]) => event.startsWith('retention'))).toEqual([
      ['retention.session_revisited', { ...visit('s1', 'v2'), visit_ordinal: 2 }],
    ]);
    expect(captured).toHaveLength(5);

    await receive('noriva_ai.panel_opened', { screen_visit_id: 'a' });
    await receive('noriva_ai.panel_opened', { screen_visit_id: 'b' });
    expect(captured.at(-1)).toEqual(['retention.noriva_chat_reopened', { visit_ordinal: 2 }]);
  });

  test('is remembered for 500 recordings, with ten visits each', async () => {
    const receive = receiver();
    for (let session = 100; session < 601; session++)
      await receive('recording.detail_viewed', visit(`s${session}`, 'v'));
    const kept = store.records('analytics.recording-visits.v1');
    expect([kept.size, kept.has('s100'), kept.has('s600')]).toEqual([500, false, true]);
    for (let id = 0; id < 11; id++) await receive('recording.detail_viewed', visit('s600', `v${id}`));
    expect(store.record('analytics.recording-visits.v1', 's600')).toEqual({
      ordinal: 12,
      visits: Array.from({ length: 10 }, (_, id) => `v${id + 1}`),
    });
  });

  test('counts an answer once, until 500 others have been read', async () => {
    const receive = receiver();
    for (let task = 0; task < 501; task++)
      await receive('activation.ai_reply_viewed', { taskId: `t${task}` });
    await receive('activation.ai_reply_viewed', { taskId: 't500' });
    expect(captured).toHaveLength(501);
    await receive('activation.ai_reply_viewed', { taskId: 't0' });
    expect(captured).toHaveLength(502);
  });

  test('is dropped when it was seen under another sign-in, or under none', async () => {
    const receive = receiver();
    current.generation = 2;
    await receive('activation.transcript_viewed', { session_id: 's1' });
    Object.assign(current, { generation: 1, account: undefined });
    await receive('activation.transcript_viewed', { session_id: 's1' });
    const signsOut = receiver({
      async account() {
        current.generation += 1;
        return 'jonas';
      },
    });
    await signsOut('activation.transcript_viewed', { session_id: 's1' });
    expect(captured).toEqual([]);
  });

  test('is refused when it is malformed or shows no lease, and never for a store that fails', async () => {
    const receive = receiver({ visits: () => Promise.reject(new Error('disk')) });
    await expect(receive('recording.detail_viewed', {})).rejects.toThrow('Invalid product observation.');
    await expect(receive('recording.detail_viewed', visit('s1', 'v'), null)).rejects.toThrow(
      'Invalid product observation.',
    );
    await receive('recording.detail_viewed', visit('s1', 'v'));
    expect(captured).toHaveLength(1);
  });
});
