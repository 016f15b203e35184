/** The people the user knows, and the accounts of other users they may be linked to. */
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { type Call, del, get, given, nothing, patch, post } from './operation.ts';
import { QuarroApiError } from './quarro-api-error.ts';
import { SYNC_FROM_START } from './sessions.ts';

const PERSON_PAGES = 50;

export interface PersonRecord extends StoredRecord {
  id: string;
  displayName: string;
  isSelf: boolean;
  blocked: boolean;
  emails?: string[];
  phones?: string[];
  notes?: string;
  metadata?: StoredRecord & {
    organization?: string;
    relationship?: string;
    relationshipSuggestion?: { value: string };
  };
  linkedUserId?: string;
  voiceSampleCount?: number;
  mergedIntoPersonId?: string;
}

export interface PersonChange {
  displayName?: string;
  /** None clears them, as for the two below. */
  notes?: string | null;
  blocked?: boolean;
  metadata?: { organization?: string | null; relationship?: string | null };
}

const personIn = (answer: { person: PersonRecord }) => answer.person;

export const persons = {
  createPerson: post('/users/persons', (body: { displayName: string }) => ({ body }), personIn),
  ensureSelfPerson: post(
    '/users/persons/self',
    (displayName?: string) => ({ body: given({ displayName }) }),
    personIn,
  ),
  patchPerson: patch(
    '/users/persons/{personId}',
    (personId: string, body: PersonChange) => ({ path: { personId }, body }),
    personIn,
  ),
  deletePerson: del('/users/persons/{personId}', (personId: string) => ({ path: { personId } }), nothing),
  confirmRelationship: post(
    '/users/persons/{personId}/relationship/confirm',
    (personId: string, accept: boolean) => ({ path: { personId }, body: { accept } }),
    personIn,
  ),
  deletePersonVoiceData: post(
    '/users/persons/{personId}/voice-data/delete',
    (personId: string) => ({ path: { personId } }),
    nothing,
  ),
  linkPerson: post(
    '/users/persons/{personId}/link',
    (personId: string, contactUserId: string) => ({ path: { personId }, body: { contactUserId } }),
    personIn,
  ),
  unlinkPerson: post(
    '/users/persons/{personId}/unlink',
    (personId: string) => ({ path: { personId } }),
    personIn,
  ),
};

interface PersonCursor {
  updatedAt: string;
  id: string;
}

export const personSync = {
  syncPersons: get(
    '/users/persons/sync',
    (after?: PersonCursor) => ({
      query: { limit: '200', ...(after && { updatedAfter: after.updatedAt, cursorId: after.id }) },
    }),
    (answer: { items: PersonRecord[]; nextCursor?: PersonCursor | null }) => answer,
  ),
};

/** Everybody, page after page. An end that never comes must not keep the reader for ever. */
export async function listPersons(call: Call): Promise<PersonRecord[]> {
  const found: PersonRecord[] = [];
  let after: PersonCursor | undefined;
  for (let page = 0; page < PERSON_PAGES; page++) {
    const { items, nextCursor } = await call(personSync.syncPersons, after);
    found.push(...items);
    if (!nextCursor) return found;
    after = nextCursor;
  }
  throw new QuarroApiError(500);
}

export interface ContactRecord {
  contactUserId: string;
  status: string;
  requestDirection?: string;
  message?: string;
}

export interface ContactProfile {
  contactUserId: string;
  firstName?: string;
  lastName?: string;
  primaryEmailAddress?: string;
}

export const contacts = {
  /** Nothing when no account has the address. */
  discoverUser: get(
    '/users/discover/{email}',
    (email: string) => ({ path: { email } }),
    (answer: { userId?: string }) => answer.userId,
  ),
  requestContact: post(
    '/users/contacts/{contactUserId}',
    (contactUserId: string) => ({ path: { contactUserId }, body: { message: '' } }),
    nothing,
  ),
  rejectContact: patch(
    '/users/contacts/{contactUserId}',
    (contactUserId: string) => ({ path: { contactUserId }, body: { contact: { status: 'rejected' } } }),
    nothing,
  ),
};

const everything = () => ({ query: { lastSyncTime: SYNC_FROM_START } });

export const contactSync = {
  syncContacts: get(
    '/users/contacts',
    everything,
    (answer: { contacts: ContactRecord[] }) => answer.contacts,
  ),
  syncContactProfiles: get(
    '/users/contacts/profiles',
    everything,
    (answer: { profiles: ContactProfile[] }) => answer.profiles,
  ),
};

export async function listContacts(call: Call) {
  const [contacts, profiles] = await Promise.all([
    call(contactSync.syncContacts),
    call(contactSync.syncContactProfiles),
  ]);
  return { contacts, profiles };
}
