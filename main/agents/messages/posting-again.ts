/**
 * What waits in the outbox goes as soon as the socket is connected anew. But the socket may outlive an outage in which
 * a message got no answer, so that one also goes after a while.
 */
import type { Schedule, Scheduled } from '../../base/schedule.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';
import type { NotedSignIn, Post } from './delivery.ts';
import { heldSend } from './kept-send.ts';

const AGAIN_AFTER_MS = 30_000;
/** Each pause is twice as long as the one before, up to half an hour: a large file may fail every time. */
const MOST_DOUBLINGS = 6;

const run = withoutWaiting('[agents] could not send what waits:');

export function postingAgain(deliver: Post, openOutbox: NotedSignIn['openOutbox'], schedule: Schedule): Post {
  /** The messages that got no answer, by their keys. */
  const cutOff = new Map<string, { pauses: number; next?: Scheduled }>();

  const post: Post = async (outbox, send) => {
    const posted = await deliver(outbox, send);
    if (!posted.taken && posted.failure === 'network') lookLater(send.key);
    else forget(send.key);
    return posted;
  };

  function forget(key: string): void {
    cutOff.get(key)?.next?.cancel();
    cutOff.delete(key);
  }

  function lookLater(key: string): void {
    const own = cutOff.get(key) ?? { pauses: 0 };
    cutOff.set(key, own);
    if (own.next) return;
    const pause = AGAIN_AFTER_MS * 2 ** Math.min(own.pauses, MOST_DOUBLINGS);
    own.pauses += 1;
    own.next = schedule(() => {
      own.next = undefined;
      run(() => postIfLeft(key));
    }, pause);
  }

  /** From the outbox of whoever is signed in by now: only that of the account that wrote the message has it. */
  async function postIfLeft(key: string): Promise<void> {
    const outbox = await openOutbox();
    const send = heldSend(outbox.store, key);
    if (send?.failure === 'network') await post(outbox, send);
    // A later message may be trying it just now, and that may come to nothing.
    else if (send && !send.failure) lookLater(key);
    else forget(key);
  }

  return post;
}
