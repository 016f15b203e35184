import type { Contact } from '../../../main/library/people/contact.ts';
import type { Person } from '../../../main/library/people/person.ts';

/** How the user's account and another stand. Somebody's own request to the user hasn't connected them. */
export type ContactConnection = 'connected' | 'requested' | 'none';

export function connectionOf(contact: Contact | undefined): ContactConnection {
  if (contact?.status === 'accepted') return 'connected';
  return contact?.status === 'pending' && contact.direction === 'outgoing' ? 'requested' : 'none';
}

export function contactOf(
  { linkedUserId }: Pick<Person, 'linkedUserId'>,
  contacts: readonly Contact[],
): Contact | undefined {
  if (linkedUserId === undefined) return undefined;
  return contacts.find(({ contactUserId }) => contactUserId === linkedUserId);
}

export interface Recipient {
  person: Person;
  connection: ContactConnection;
}

/** All whom the user knows, also those who can't get a task yet. */
export function recipientsOf(people: readonly Person[], contacts: readonly Contact[]): Recipient[] {
  return people
    .filter(({ isSelf, blocked }) => !isSelf && !blocked)
    .map((person) => ({ person, connection: connectionOf(contactOf(person, contacts)) }));
}
