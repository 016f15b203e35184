import { expect, test } from 'vitest';
import type { Contact } from '../../../main/library/people/contact.ts';
import type { Person } from '../../../main/library/people/person.ts';
import { foundIn, type PeopleSections, peopleSections } from './people-sections.ts';
import { withPatch } from './person-patch.ts';

function person(displayName: string, more?: Partial<Person>): Person {
  const nothing = { isSelf: false, blocked: false, emails: [], phones: [], voiceSamples: 0 };
  return { id: displayName, displayName, ...nothing, ...more };
}

const PEOPLE = [
  person('Jun', { relationship: 'Brother' }),
  person('Elin', { linkedUserId: 'elin', organization: 'Halyard' }),
  person('Mika', { isSelf: true }),
  person('Tomás', { linkedUserId: 'tomas', organization: 'Halyard', relationship: 'Lead' }),
  person('Rival', { blocked: true, linkedUserId: 'elin' }),
  person('Nadia', { linkedUserId: 'nadia' }),
];
const CONTACTS: Contact[] = [
  { contactUserId: 'elin', name: 'Elin', email: 'elin@halyard.example', status: 'accepted' },
  { contactUserId: 'tomas', name: 'Tomás', status: 'pending', direction: 'outgoing' },
  { contactUserId: 'nadia', name: 'Nadia', status: 'pending', direction: 'incoming' },
];

function shown({ self, connected, named }: PeopleSections): string[] {
  const line = (people: PeopleSections['named']) =>
    people
      .map((each) => [each.person.id, each.requested ? 'asked' : each.subtitle].join(' ').trim())
      .join(', ');
  return [self?.person.id ?? '', line(connected), line(named)];
}

test('people stand by how the user knows them, and are found by any part of their name', () => {
  const sections = peopleSections(PEOPLE, CONTACTS);
  expect(shown(sections)).toEqual(['Mika', 'Elin elin@halyard.example', 'Jun Brother, Tomás asked, Nadia']);
  expect(shown(foundIn(sections, ' I '))).toEqual(['Mika', 'Elin elin@halyard.example', 'Nadia']);
  expect(shown(foundIn(sections, 'rival'))).toEqual(['', '', '']);
  expect(shown(peopleSections(PEOPLE, []))[2]).toBe('Jun Brother, Elin Halyard, Tomás Halyard, Nadia');
});

test('a change shows before it is written, and takes away what it clears', () => {
  const jun = person('Jun', { relationship: 'Brother', notes: 'Moves in spring' });
  expect(withPatch(jun, { relationship: null, blocked: true })).toEqual({
    ...jun,
    relationship: undefined,
    blocked: true,
  });
});
