/** Tasks that users hand to each other. A packet waits with its recipient until that one has answered it. */
import { randomUUID } from 'node:crypto';
import type { PacketDelivery } from '../../../../main/account/back-end/context-packets.ts';
import { recordOf } from '../../../../main/base/values/stored-values.ts';
import { Refusal } from '../../server/router.ts';
import type { Asked, Routes } from '../call.ts';
import { addTodo, changeTodo } from '../library/todos.ts';
import { dropRow, madeOnce, putRow, rowWith } from '../rows.ts';

/**
 * The packet lies in the recipient's account and its status on the sender's to-do. The delivery id
 * joins the two, so both routes work on two accounts.
 */
export const contextPacketsRoutes = {
  'GET /sessions/packet-deliveries': ({ account }) => ({ deliveries: account.deliveries }),

  'POST /sessions/packet-deliveries/{deliveryId}/resolve': (call) => {
    const { account, path, body } = call;
    const { id, title, payload, senderUserId } = rowWith<PacketDelivery>(account.deliveries, path.deliveryId);
    // Dropped whatever the answer is, so that a packet can be answered once. What is needed of it
    // was taken out just before.
    dropRow(account.deliveries, id);
    // The sender learns of a block as a plain decline.
    markAnswered(call.accountOf(senderUserId), id, body.action === 'accept' ? 'accepted' : 'declined');
    if (body.action === 'accept') {
      addTodo(call, { title, payload: { message: payload?.message, note: payload?.context_markdown } });
    }
    if (body.action === 'block') {
      // Blocking also takes the sender out of the recipient's contacts.
      account.contacts = account.contacts.filter(({ contactUserId }) => contactUserId !== senderUserId);
    }
  },

  'POST /sessions/context-packets': (call) => {
    const { account, person, body } = call;
    const { linkedUserId } = rowWith(account.persons, body.recipientPersonId, 'person_not_found');
    const recipient = call.accountOf(linkedUserId ?? '');
    // A person without a linked account ends up here as well, since the empty id finds none. It is
    // checked before anything is written to either side.
    if (!recipient?.account.user) throw new Refusal(422, 'RECIPIENT_CANNOT_RECEIVE');
    // A retry with the same idempotency key comes to the same entry, so the recipient doesn't get
    // the packet twice.
    madeOnce(call, `packet ${body.idempotencyKey}`, () => {
      const { title, payload, recipientPersonId, sourceInboxItemId } = body;
      const id = randomUUID();
      // Stamped by the recipient, as the row goes into their account and not into the sender's.
      const createdAt = recipient.stamp();
      putRow(recipient.account.deliveries, { id, senderUserId: person.id, title, payload, createdAt });
      // Only a packet made from a to-do has a place to show its status. markAnswered later looks
      // for this delivery id.
      if (sourceInboxItemId)
        changeTodo(call, sourceInboxItemId, {
          share: { deliveryId: id, recipientPersonId, status: 'pending' },
        });
      return id;
    });
  },
} satisfies Partial<Routes>;

/** The sender sees on their own to-do what became of it. */
function markAnswered(sender: Asked | undefined, deliveryId: string, status: 'accepted' | 'declined') {
  const todo = sender?.account.todos.find(({ share }) => recordOf(share).deliveryId === deliveryId);
  // Does nothing if the sender's account or to-do is gone. The rest of the share is kept and its
  // status alone replaced.
  if (sender && todo) changeTodo(sender, todo.id, { share: { ...recordOf(todo.share), status } });
}
