/** Tasks that users hand to each other. A packet waits with its recipient until that one has answered it. */
import { randomUUID } from 'node:crypto';
import type { PacketDelivery } from '../../../../main/account/back-end/context-packets.ts';
import { Refusal } from '../../server/router.ts';
import type { Routes } from '../call.ts';
import { addTodo } from '../library/todos.ts';
import { dropRow, madeOnce, putRow, rowWith } from '../rows.ts';

export const contextPacketsRoutes = {
  'GET /sessions/packet-deliveries': ({ account }) => ({ deliveries: account.deliveries }),

  'POST /sessions/packet-deliveries/{deliveryId}/resolve': (call) => {
    const { account, path, body } = call;
    const { id, title, payload, senderUserId } = rowWith<PacketDelivery>(account.deliveries, path.deliveryId);
    dropRow(account.deliveries, id);
    if (body.action === 'accept') {
      addTodo(call, { title, payload: { message: payload?.message, note: payload?.context_markdown } });
    }
    if (body.action === 'block') {
      account.contacts = account.contacts.filter(({ contactUserId }) => contactUserId !== senderUserId);
    }
  },

  'POST /sessions/context-packets': (call) => {
    const { account, person, body } = call;
    const { linkedUserId } = rowWith(account.persons, body.recipientPersonId, 'person_not_found');
    const recipient = call.accountOf(linkedUserId ?? '');
    if (!recipient?.account.user) throw new Refusal(422, 'RECIPIENT_CANNOT_RECEIVE');
    madeOnce(call, `packet ${body.idempotencyKey}`, () => {
      const { title, payload } = body;
      const createdAt = recipient.stamp();
      return putRow(recipient.account.deliveries, {
        id: randomUUID(),
        senderUserId: person.id,
        title,
        payload,
        createdAt,
      }).id;
    });
  },
} satisfies Partial<Routes>;
