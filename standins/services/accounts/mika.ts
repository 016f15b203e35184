/*
 * Puts together one complete account for a given instant. One library object goes through all the
 * steps, and each adds to its records and contents, which are returned at the end with the person.
 */
import type { Account } from './account.ts';
import { createDiary } from './diary.ts';
import { createLibrary } from './library.ts';
import { addAgents } from './mika/agents.ts';
import { addChats } from './mika/chats.ts';
import { addCustomerCalls } from './mika/customer-calls.ts';
import { addFiles } from './mika/files.ts';
import { addOtherRecordings } from './mika/other-recordings.ts';
import { addPeople } from './mika/people.ts';
import { MIKA_ID } from './mika/ring.ts';
import { addSettings } from './mika/settings.ts';
import { addTeamMeetings } from './mika/team-meetings.ts';
import { addTodos } from './mika/todos.ts';
import { portrait } from './portrait.ts';

/** Mika looks after the product of a small company, and has used Noriva for a while: the account to look at. */
export function mika(now: number): Account {
  const person = mikaHerself();
  const library = createLibrary(person, createDiary(now));
  // The order counts: the chats look up people by name and sessions by id to write the memory, so
  // whatever they quote has to be in the records before them.
  addSettings(library);
  addPeople(library);
  addTeamMeetings(library);
  addCustomerCalls(library);
  addOtherRecordings(library);
  addChats(library);
  addAgents(library);
  addTodos(library);
  addFiles(library);
  const { records, contents } = library;
  return { person, records, contents };
}

/**
 * Needs neither a clock nor a library, so the person can be had without building the account.
 */
export function mikaHerself(): Account['person'] {
  return {
    id: MIKA_ID,
    firstName: 'Mika',
    lastName: 'Aoyama',
    email: 'mika@aoyama.example',
    picture: { id: 'mika', type: 'image/png', bytes: portrait().toString('base64') },
  };
}
