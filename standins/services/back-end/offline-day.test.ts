/*
 * Plays through a day on which writes are made without a network and sent later. Three writes are
 * kept in an outbox while the services are unplugged and tried once there, then sent by a second
 * outbox over the same directory. A round sends what waits, one write after the other, and marks
 * the outcome of each in the store, so that the next round sees only what is left. The clock moves
 * only by hand, so the helpers have to push it along while the client waits between attempts.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { expect, it, onTestFinished } from 'vitest';
import type { QuarroApi } from '../../../main/account/back-end/back-end-client.ts';
import { openStore } from '../../../main/account/stores/local-store.ts';
import { createOutbox, type Outbox } from '../../../main/account/stores/outbox.ts';
import {
  failureOf,
  keepWrite,
  markWrite,
  type OutboxWrite,
  pendingWrites,
} from '../../../main/account/stores/outbox-writes.ts';
import type { HandClock } from '../../../main/base/fixtures/hand-clock.fixture.ts';
import { turnMetadata } from '../../../main/conversation/events/session-event.ts';
import { namedId } from '../accounts/named-id.ts';
import { MIKA, startSetting } from './client.fixture.ts';

const KEY = Buffer.alloc(32, 7);
/**
 * Waiting writes are gathered kind by kind in this order, which here is also the order in which
 * they were made.
 */
const KINDS = ['todo', 'newChat', 'agent'] as const;

/** What was done on a train, in the order in which it was done. */
const DONE_OFFLINE: OutboxWrite[] = [
  { kind: 'todo', key: 'w1', at: '', body: { id: 'tickets', type: 'todo', title: 'Book the tickets' } },
  { kind: 'newChat', key: 'chat-from-the-train', at: '', body: {} },
  {
    kind: 'agent',
    key: 'w3',
    at: '',
    body: { sessionId: namedId('csv export'), text: 'Add the harbour’s name' },
  },
];

it('keeps a day without a network, and has each write applied once when it is back', async () => {
  const { services, clock, clientOf } = await startSetting();
  const api = clientOf(MIKA);
  const dir = mkdtempSync(join(tmpdir(), 'outbox-'));
  onTestFinished(() => rmSync(dir, { recursive: true }));

  services.unplug();
  const onTheTrain = outboxIn(dir);
  const store = await onTheTrain.open();
  for (const write of DONE_OFFLINE) keepWrite(store, { ...write, at: new Date(clock.now()).toISOString() });
  // A write that fails has to stay in the outbox with its failure, so all three are still there.
  expect(await sendAll(onTheTrain, api, clock)).toEqual(['network', 'network', 'network']);
  onTheTrain.close();

  services.plugIn();
  // A second outbox shares nothing but the directory and the key with the first, so the writes
  // must have outlived the closing.
  const atHome = outboxIn(dir);
  // The first answers are lost: nobody can tell these writes from ones that never arrived.
  for (const route of ['POST /sessions/inbox-items', 'POST /sessions', `POST ${MESSAGES}`]) {
    services.disturb(route, 'answer lost');
  }
  await sendAll(atHome, api, clock);
  // What the first round leaves is not looked at, as a write may be settled or still waiting by
  // then. After the second, nothing may wait.
  expect(await sendAll(atHome, api, clock)).toEqual([]);
  atHome.close();

  const { todos, sessions, events } = services.accountOf(MIKA);
  // A length of 1 rules out both a write that got lost and one that was applied twice.
  expect(todos.filter(({ title }) => title === 'Book the tickets')).toHaveLength(1);
  expect(sessions.filter(({ id }) => id === 'chat-from-the-train')).toHaveLength(1);
  const sent = events[namedId('csv export')]?.filter(
    (event) => turnMetadata(event)?.clientMessageId === 'w3',
  );
  expect(sent).toHaveLength(1);
});

/**
 * Standing below its use is fine, because the body of the test runs only after the whole module
 * has been evaluated.
 */
const MESSAGES = '/agents/desktop/conversations/{sessionId}/messages';

function outboxIn(dir: string): Outbox {
  return createOutbox({
    dir,
    environment: 'dev',
    owner: async () => ({ sessionId: 'sign-in', userId: MIKA }),
    localData: async () => openStore(':memory:', KEY),
    key: () => KEY,
  });
}

/** Sends what waits, and tells how it stands with what still does. */
async function sendAll(outbox: Outbox, api: QuarroApi, clock: HandClock): Promise<(string | undefined)[]> {
  const store = await outbox.open();
  // Reads the store anew at each call. The loop goes over the list as it was at the start, so a
  // failed write is not tried twice in one round, while the last call sees the new marks.
  const waiting = () => KINDS.flatMap((kind): OutboxWrite[] => pendingWrites(store, kind));
  for (const write of waiting()) {
    const outcome = await lettingTimePass(
      clock,
      send(api, write).then(() => 'settled' as const, failureOf),
    );
    markWrite(store, write.key, outcome);
  }
  return waiting().map(({ failure }) => failure);
}

/**
 * A repeat has to be recognisable: the chat and the message carry the write's key, and the to-do
 * carries the id in its body.
 */
async function send(api: QuarroApi, { kind, key, body }: OutboxWrite): Promise<unknown> {
  if (kind === 'newChat') return api.createChatSession(key, undefined, key);
  if (kind === 'agent') {
    return api.sendAgentMessage(body.sessionId, { clientMessageId: key, text: body.text });
  }
  return api.createInboxItem({ id: '', type: 'todo', title: '', ...body });
}

/** The client pauses before it tries again. */
async function lettingTimePass<Result>(clock: HandClock, attempt: Promise<Result>): Promise<Result> {
  let isOver = false;
  const over = attempt.finally(() => {
    isOver = true;
  });
  // The flag is set on success and on failure, so a rejected attempt ends the loop too and is then
  // thrown by the return.
  while (!isOver) {
    // Gives the attempt a turn of the event loop to get on and to set its next timer before the
    // clock is looked at.
    await setImmediate();
    const next = clock.untilNext() ?? 0;
    // Only short waits are skipped: one of 1,000 passes at once, while for one of 2,000 the clock
    // stands still and the loop goes on until the attempt is over.
    if (next <= 1_500) clock.pass(next);
  }
  return over;
}
