import { beforeEach, expect, test, vi } from 'vitest';
import type { BridgeObject } from '../../../../main/bridge/tables/bridge-object.ts';
import { device, QUOTE } from '../../../composer/draft/draft.fixture.ts';
import { agentDraftKey } from '../../../composer/draft/draft-keys.ts';
import { forgetDrafts, writeDraft, writeQuote } from '../../../composer/draft/draft-store.ts';
import { prepareClearing } from '../../../composer/sending/clear-sent.ts';
import { fakeBridge } from '../../../kit/page.fixture.ts';
import { contextLayerOf } from '../../../kit/status/context-layer.ts';
import { sendMessage } from './send-message.ts';

const KEY = agentDraftKey('thread');
const DRAFT = { words: 'Mend it', items: [] };

function sender() {
  const send = vi.fn<BridgeObject['agents']['send']>(async () => undefined);
  const { api } = fakeBridge({ 'agents.send': send });
  return {
    send,
    from: { api, sessionId: 'thread', layer: contextLayerOf({}) },
    sent: () => send.mock.calls.map((call) => call[2]),
  };
}

beforeEach(forgetDrafts);

test('a draft keeps its id and its quote through a failure, and the next message has neither', async () => {
  const { send, from, sent } = sender();
  writeDraft(KEY, DRAFT.words);
  writeQuote(KEY, QUOTE);
  send.mockRejectedValueOnce(new Error('Not now.'));
  await expect(sendMessage(from, DRAFT, { plansFirst: false })).rejects.toThrow('Not now.');
  for (let messages = 0; messages < 3; messages++) {
    writeDraft(KEY, DRAFT.words);
    const clear = prepareClearing(KEY, { ...DRAFT, draft: DRAFT.words });
    await sendMessage(from, DRAFT, { plansFirst: false });
    clear();
  }

  const ids = sent().map((options) => options?.clientMessageId);
  expect(ids.map((id) => ids.indexOf(id))).toEqual([0, 0, 2, 3]);
  expect(sent().map((options) => options?.composition?.quotes.length)).toEqual([1, 1, 0, 0]);
});

test('a message that asks for a plan never goes into the running turn', async () => {
  const { from, sent } = sender();
  for (const plansFirst of [false, true])
    await sendMessage(from, { ...DRAFT, items: [device('a')] }, { plansFirst, interject: true });
  expect(sent().map((options) => [options?.mode, options?.interject, options?.files?.length])).toEqual([
    [undefined, true, 1],
    ['plan', undefined, 1],
  ]);
});
