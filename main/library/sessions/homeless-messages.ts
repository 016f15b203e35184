/**
 * The words of what still waits for a chat or a thread that another device has deleted become a draft for a new thread.
 * What waits for one that is deleted here goes with it.
 */
import { KEPT_DRAFTS } from '../../account/stores/local-data.ts';
import { pendingWrites } from '../../account/stores/outbox-writes.ts';
import {
  type AgentSend,
  type AgentSendBody,
  type ChatSend,
  writtenWords,
} from '../../conversation/message-list/kept-writes.ts';
import { openOutbox } from '../mirror/held-writes.ts';
import { announce, type LibraryScope } from '../mirror/scope.ts';

/** The sessions that are being deleted here, as the outbox notes them. */
export const DELETING = 'deleting-sessions';

/** Where a window keeps what is written in its message box for a new thread. */
const NEW_THREAD = 'message:noriva:new';

export async function keepHomelessWords(scope: LibraryScope, dropped: ReadonlySet<unknown>): Promise<void> {
  const outbox = await openOutbox(scope);
  const isHomeless = ({ body: { sessionId } }: ChatSend | AgentSend) =>
    dropped.has(sessionId) && outbox.record(DELETING, sessionId) === undefined;
  const texts = [
    ...pendingWrites(outbox, 'chat')
      .filter(isHomeless)
      .map(({ body }) => writtenWords(body)),
    ...pendingWrites(outbox, 'agent')
      .filter(isHomeless)
      .map(({ body }) => wordsToAgent(body)),
  ].filter(Boolean);
  if (texts.length === 0) return;
  const draft = { text: texts.join('\n\n'), pills: {}, items: [], recipients: [] };
  // As if a window that is closed by now had left it: the next that has room goes on with it.
  const id = `${scope.deps.newId()} ${NEW_THREAD}`;
  scope.store.saveRecords(KEPT_DRAFTS, [{ id, value: JSON.stringify(draft) }]);
  announce(scope, { kind: 'drafts' });
}

/** "Review" is what the application calls it. */
function wordsToAgent({ text, review }: AgentSendBody): string | undefined {
  if (!review) return text;
  return review.type === 'custom' ? review.instructions : undefined;
}
