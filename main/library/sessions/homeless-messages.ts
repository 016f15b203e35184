/**
 * What still waits for a chat that another device has deleted becomes the beginning of a new one, and goes when its
 * author sends it. What waits for a chat that is deleted here goes with it.
 */
import type { LocalStore } from '../../account/stores/local-store.ts';
import { keepWrite, pendingWrites } from '../../account/stores/outbox-writes.ts';
import { present } from '../../base/values/stored-values.ts';
import { type ChatSend, writtenWords } from '../../conversation/message-list/kept-writes.ts';
import { openOutbox } from '../mirror/held-writes.ts';
import { announce, type LibraryScope } from '../mirror/scope.ts';

/** The sessions that are being deleted here, as the outbox notes them. */
export const DELETING = 'deleting-sessions';

export async function houseMessages(scope: LibraryScope, dropped: ReadonlySet<unknown>): Promise<void> {
  const outbox = await openOutbox(scope);
  const isHomeless = ({ body }: ChatSend) => dropped.has(body.sessionId);
  const homes = new Map<string, string>();
  for (const write of pendingWrites(outbox, 'chat').filter(isHomeless)) {
    const { sessionId } = write.body;
    const text = writtenWords(write.body);
    if (text === undefined || outbox.record(DELETING, sessionId) !== undefined) continue;
    const home = homes.get(sessionId) ?? newChat(scope, outbox, write.at);
    homes.set(sessionId, home);
    const { composition } = write.body;
    const source = composition && { sessionId: home, messageId: write.key };
    keepWrite(outbox, {
      ...write,
      failure: 'refused',
      body: present({ sessionId: home, text, composition, source }),
    });
  }
  if (homes.size > 0) announce(scope, { kind: 'sessions' });
}

function newChat({ deps }: LibraryScope, outbox: LocalStore, at: string): string {
  return keepWrite(outbox, { kind: 'newChat', key: deps.newId(), at, body: {} }).key;
}
