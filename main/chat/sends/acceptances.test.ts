import { describe, expect, test } from 'vitest';
import { deferred } from '../../base/deferred.ts';
import { eventually, LOOK_UP, startChat, startUnconfirmed } from '../noriva-chat.fixture.ts';

const REPLY = { accepted: true, replyTo: { messageId: 'earlier' } } as const;

describe('a sender that waits', () => {
  const FAILED = { type: 'agentTaskUpdate', status: 'failed' };

  test('learns after six checks that the back end does not have the message', async () => {
    const { clock, outcome } = await startUnconfirmed({ accepted: true });
    for (const wait of [250, 500, 1000, 2000, 4000]) {
      await eventually(clock.untilNext).toBe(wait);
      expect(outcome()).toBeUndefined();
      clock.pass(wait);
    }
    await eventually(outcome).toBe("Noriva hasn't confirmed it has this message. Try again.");
  });

  test('with a reply gives a refusal three seconds to follow a failure', async () => {
    const refused = await startUnconfirmed(REPLY);
    refused.push(FAILED);
    refused.push({ type: 'error', code: 'FORBIDDEN', details: { error: 'upgrade_required' } });
    await eventually(refused.outcome).toBe('This needs a Noriva plan upgrade.');

    const { push, clock, outcome, kept } = await startUnconfirmed(REPLY);
    push(FAILED);
    await eventually(kept).toEqual(['chat unconfirmed']);
    expect(outcome()).toBeUndefined();
    clock.pass(3000);
    await eventually(outcome).toBe('kept');
  });

  test('hears of a fault of the back end, whose message then goes again by itself', async () => {
    const { push, outcome, kept, latest, taskId } = await startUnconfirmed({ accepted: true });
    push({ type: 'error', code: 'INTERNAL_ERROR', errorCode: 'not a code' });
    await eventually(kept).toEqual(['chat unknown']);
    expect(outcome()).toBe('Noriva could not take this message. Try again.');
    expect(Object.keys(latest(taskId) ?? {})).toEqual(['taskId', 'sessionId', 'status', 'text', 'error']);
  });

  test('with another for the same message learns that an earlier attempt had arrived', async () => {
    const { services, chat, chatId, signOut, launch, kept } = await startChat();
    services.chat.pause();
    const { taskId } = await chat.send(chatId, 'Say hello', { accepted: true });
    signOut();

    const lookUp = services.hold(LOOK_UP);
    const position = deferred<undefined>();
    const restarted = launch({ userLocation: () => position.promise });
    restarted.chat.start();
    await lookUp.arrived;
    const again = () => restarted.chat.send(chatId, 'Say hello', { accepted: true, taskId });
    const senders = Promise.all([again(), again()]);
    lookUp.release();
    await eventually(kept).toEqual([]);
    position.resolve(undefined);

    expect(await senders).toEqual(Array(2).fill({ sessionId: chatId, taskId }));
    expect(services.chat.received).toHaveLength(1);
  });

  test('is let go at a sign-out', async () => {
    const { signOut, outcome } = await startUnconfirmed({ accepted: true });
    signOut();
    await eventually(outcome).toBe('You signed out.');
  });
});
