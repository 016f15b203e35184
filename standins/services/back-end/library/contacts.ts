/** Other accounts that the user is connected with. Each side holds its own record of a connection. */
import type { ContactProfile, ContactRecord } from '../../../../main/account/back-end/persons.ts';
import { Refusal } from '../../server/router.ts';
import { type Person, personWith } from '../../sign-in/people.ts';
import type { Asked, Routes } from '../call.ts';

/**
 * One stored row holds the fields of both, so the same list answers the records call and the
 * profiles call.
 */
export type Contact = ContactRecord & ContactProfile;

export const contactsRoutes = {
  'GET /users/contacts': ({ account }) => ({ contacts: account.contacts }),
  'GET /users/contacts/profiles': ({ account }) => ({ profiles: account.contacts }),
  'GET /users/discover/{email}': ({ people, path }) => ({ userId: personWith(path.email, [...people])?.id }),

  /** Asks to be connected; when the other side has asked already, this accepts. */
  'POST /users/contacts/{contactUserId}': (call) => {
    const { contactUserId } = call.path;
    const known = call.account.contacts.find((contact) => contact.contactUserId === contactUserId);
    // Already connected, so neither side is written.
    if (known?.status === 'accepted') return;
    // If Mika asks first, she holds a pending outgoing record and Jonas a pending incoming one.
    // When Jonas then asks, his incoming record makes this true and both sides become accepted.
    // Asking twice from the same side stays pending.
    const isAnswer = known?.requestDirection === 'incoming';
    const other = call.accountOf(contactUserId);
    // Who asked in an example account's story has none here.
    if (!other && isAnswer) return putContact(call, { ...known, status: 'accepted' });
    if (!other) throw new Refusal(404, 'user_not_found');
    // Checked before the first write, so that a refusal leaves no connection on one side only.
    if (!other.account.user) throw new Refusal(422, 'RECIPIENT_CANNOT_RECEIVE');
    const status = isAnswer ? 'accepted' : 'pending';
    // Each account gets the other person's profile, with the direction as seen from its own side.
    putContact(call, { ...profileOf(other.person), status, requestDirection: 'outgoing' });
    putContact(other, { ...profileOf(call.person), status, requestDirection: 'incoming' });
  },
  'PATCH /users/contacts/{contactUserId}': (call) => {
    const known = call.account.contacts.find(
      ({ contactUserId }) => contactUserId === call.path.contactUserId,
    );
    if (!known) throw new Refusal(404, 'contact_not_found');
    // Changes this side's record only; the other account keeps its own status.
    putContact(call, { ...known, status: call.body.contact.status });
  },
} satisfies Partial<Routes>;

/**
 * Replaces by contactUserId, so a person is held once. A changed contact moves to the end of the
 * list.
 */
function putContact({ account, stamp }: Asked, contact: Contact): void {
  const others = account.contacts.filter(({ contactUserId }) => contactUserId !== contact.contactUserId);
  account.contacts = [...others, contact];
  stamp();
}

function profileOf({ id, firstName, lastName, email }: Person): ContactProfile {
  return { contactUserId: id, firstName, lastName, primaryEmailAddress: email };
}
