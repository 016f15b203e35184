import { newAccount } from '../back-end/account-records.ts';
import type { Account } from './account.ts';

/** Jonas signs in to Noriva for the first time: no picture, and nothing in the account yet. */
export function jonas(): Account {
  return {
    person: { id: 'user_jonas', firstName: 'Jonas', lastName: 'Weber', email: 'jonas@weber.example' },
    records: newAccount(),
    contents: new Map(),
  };
}
