/** What one account's user hands to another's: a message with the context to act on it. */
import type { TaskAction } from '../../library/people/contact.ts';
import { get, nothing, post } from './operation.ts';

/**
 * Sent as the request body just as it is. The answer is dropped, so the sender learns only whether
 * the request succeeded.
 */
export interface ContextPacket {
  title: string;
  recipientPersonId: string;
  payload: {
    message: string;
    context_markdown?: string;
    todo?: { due?: string; priority?: string };
  };
  sourceSessionId?: string;
  sourceSessionTitle?: string;
  sourceInboxItemId?: string;
  /**
   * Nothing here makes this key. The caller must supply it, and use the same one again when it
   * repeats a packet, so that the repeat can be recognised.
   */
  idempotencyKey: string;
}

export interface PacketDelivery {
  id: string;
  senderUserId: string;
  title: string;
  payload?: { message?: string; context_markdown?: string };
  createdAt: string;
}

export const contextPackets = {
  listPacketDeliveries: get(
    '/sessions/packet-deliveries',
    () => ({ query: { limit: '100' } }),
    (answer: { deliveries: PacketDelivery[] }) => answer.deliveries,
  ),
  resolvePacketDelivery: post(
    '/sessions/packet-deliveries/{deliveryId}/resolve',
    (deliveryId: string, action: TaskAction) => ({
      path: { deliveryId },
      body: { action },
    }),
    nothing,
  ),
  sendContextPacket: post('/sessions/context-packets', (body: ContextPacket) => ({ body }), nothing),
};
