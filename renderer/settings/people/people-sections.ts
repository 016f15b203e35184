/** Who stands where in the list of people, and who is found by a search. */
import type { Contact } from '../../../main/library/people/contact.ts';
import type { Person } from '../../../main/library/people/person.ts';
import { language } from '../../kit/translator.ts';
import { connectionOf } from '../../todos/sharing/connection.ts';

export interface ListedPerson {
  person: Person;
  /** The user has asked them to connect. */
  requested: boolean;
  subtitle?: string;
  /** What the search looks in. */
  sought: string;
}

export interface PeopleSections {
  self?: ListedPerson;
  /** Connected with the user on the product. */
  connected: ListedPerson[];
  named: ListedPerson[];
}

export function subtitleOf({ organization, relationship }: Person): string | undefined {
  return organization || relationship;
}

export function blockedOf(people: readonly Person[]): Person[] {
  return people.filter(({ blocked, isSelf }) => blocked && !isSelf);
}

/** Made once for a list: a letter typed into the search only looks through what is ready. */
export function peopleSections(people: readonly Person[], contacts: readonly Contact[]): PeopleSections {
  const byAccount = new Map(contacts.map((contact) => [contact.contactUserId, contact]));
  const sections: PeopleSections = { connected: [], named: [] };
  for (const person of people) {
    const { displayName, linkedUserId, isSelf, blocked } = person;
    const contact = linkedUserId === undefined ? undefined : byAccount.get(linkedUserId);
    const connection = connectionOf(contact);
    const isConnected = connection === 'connected';
    const listed = {
      person,
      requested: connection === 'requested',
      subtitle: (isConnected && contact?.email) || subtitleOf(person),
      sought: displayName.toLocaleLowerCase(language),
    };
    if (isSelf) sections.self ??= listed;
    else if (!blocked) sections[isConnected ? 'connected' : 'named'].push(listed);
  }
  return sections;
}

export function foundIn({ self, connected, named }: PeopleSections, search: string): PeopleSections {
  const sought = search.trim().toLocaleLowerCase(language);
  if (!sought) return { self, connected, named };
  const isFound = (listed: ListedPerson) => listed.sought.includes(sought);
  return {
    self: self && isFound(self) ? self : undefined,
    connected: connected.filter(isFound),
    named: named.filter(isFound),
  };
}
