import type { AccountRecords } from '../back-end/account-records.ts';
import type { Person } from '../sign-in/people.ts';

/** A person with everything that the services hold for them. */
export interface Account {
  person: Person;
  records: AccountRecords;
  /** The bytes of files, by the files' ids. */
  contents: Map<string, Buffer>;
}
