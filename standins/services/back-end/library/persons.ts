/** The people whom the account's user knows. */
import { randomUUID } from 'node:crypto';
import type { PersonRecord } from '../../../../main/account/back-end/persons.ts';
import { Refusal } from '../../server/router.ts';
import type { Asked, Routes } from '../call.ts';
import { dropRow, putRow, rowsAfter, rowWith } from '../rows.ts';

/**
 * The time of the last change, by which the sync puts the persons in order.
 */
export interface StoredPerson extends PersonRecord {
  readonly updatedAt: string;
}

const BEFORE_ALL = { updatedAfter: '', cursorId: '' };

export const personsRoutes = {
  'GET /users/persons/sync': ({ account, query }) => {
    // A first sync brings no cursor. The query is spread last, so what it does bring wins over the
    // defaults.
    const { updatedAfter, cursorId } = { ...BEFORE_ALL, ...query };
    // The id goes along with the time, so that a page can end between two persons changed at the
    // same moment.
    const { page, next } = rowsAfter(account.persons, {
      placeOf: ({ updatedAt, id }) => ({ time: updatedAt, id }),
      after: { time: updatedAfter, id: cursorId },
      limit: Number(query.limit),
    });
    return { items: page, nextCursor: next && { updatedAt: next.time, id: next.id } };
  },
  'POST /users/persons': (call) => ({ person: addPerson(call, call.body.displayName) }),
  'POST /users/persons/self': (call) => {
    // The name comes from the request, else from the account's user, else from the sign-in.
    const name = call.body.displayName ?? call.account.user?.displayName ?? call.person.firstName;
    // A new person is added only when none is marked as self, which keeps it to one however often
    // this is called.
    const self = call.account.persons.find(({ isSelf }) => isSelf) ?? addPerson(call, name, true);
    // Without a name in the request, a self that exists is returned unchanged and unstamped.
    return { person: call.body.displayName ? changePerson(call, self.id, { displayName: name }) : self };
  },
  'PATCH /users/persons/{personId}': (call) => {
    // Notes and metadata are split off because null means clearing there, while a missing field
    // keeps what is stored. With { a: 1, b: 2 } known, sending { b: null, c: 3 } leaves a at 1, b
    // undefined and c at 3.
    const { metadata = {}, notes, ...rest } = call.body;
    const { metadata: known = {} } = rowWith(call.account.persons, call.path.personId);
    return {
      person: changePerson(call, call.path.personId, {
        ...rest,
        ...(notes !== undefined && { notes: notes ?? undefined }),
        metadata: {
          ...known,
          ...Object.fromEntries(Object.entries(metadata).map(([name, value]) => [name, value ?? undefined])),
        },
      }),
    };
  },
  'DELETE /users/persons/{personId}': ({ account, path }) => {
    // Refuses an unknown id before the speakers are touched.
    if (!dropRow(account.persons, path.personId)) throw new Refusal(404, 'person_not_found');
    // Voices recognised as this person lose the link in all sessions; otherwise they would point
    // to somebody who is gone.
    for (const speakers of Object.values(account.speakers)) {
      speakers.identities = speakers.identities.filter(({ personId }) => personId !== path.personId);
    }
  },
  'POST /users/persons/{personId}/relationship/confirm': (call) => {
    // Taking the suggestion out here removes it whatever the answer is, since the metadata is
    // written back whole. Only an acceptance turns its value into the relationship.
    const { relationshipSuggestion, ...metadata } =
      rowWith(call.account.persons, call.path.personId).metadata ?? {};
    const confirmed = call.body.accept ? { relationship: relationshipSuggestion?.value } : {};
    return { person: changePerson(call, call.path.personId, { metadata: { ...metadata, ...confirmed } }) };
  },
  'POST /users/persons/{personId}/voice-data/delete': (call) => {
    // Refused before the count is reset, so a locked person keeps the samples.
    if (call.account.locked.includes(call.path.personId)) throw new Refusal(409, 'voice_data_in_use');
    changePerson(call, call.path.personId, { voiceSampleCount: 0 });
  },
  'POST /users/persons/{personId}/link': (call) => {
    const { contactUserId } = call.body;
    const { personId } = call.path;
    // A contact is linked to one person at most. Linking the same pair again passes, as the holder
    // is then the person asked about.
    const holder = call.account.persons.find(({ linkedUserId }) => linkedUserId === contactUserId);
    if (holder && holder.id !== personId) throw new Refusal(409, 'contact_linked');
    return { person: changePerson(call, personId, { linkedUserId: contactUserId }) };
  },
  'POST /users/persons/{personId}/unlink': (call) => ({
    person: changePerson(call, call.path.personId, { linkedUserId: undefined }),
  }),
} satisfies Partial<Routes>;

function addPerson({ account, stamp }: Asked, displayName: string, isSelf = false): StoredPerson {
  return putRow(account.persons, {
    id: randomUUID(),
    displayName,
    isSelf,
    blocked: false,
    updatedAt: stamp(),
  });
}

/**
 * Merges the top level only, so callers spread the known metadata themselves. A key given as
 * undefined overwrites the old value, which is how unlinking works. The new time puts the person
 * into the next sync.
 */
function changePerson({ account, stamp }: Asked, id: string, changes: Partial<StoredPerson>): StoredPerson {
  const person = rowWith(account.persons, id, 'person_not_found');
  return putRow(account.persons, { ...person, ...changes, updatedAt: stamp() });
}
