import { newAccount } from '../back-end/account-records.ts';
import type { Account } from './account.ts';

/** Jonas has just been led in: no picture, and nothing in the account yet. */
export function jonas(): Account {
  return {
    person: { id: 'user_jonas', firstName: 'Jonas', lastName: 'Weber', email: 'jonas@weber.example' },
    records: { ...newAccount(), settings: { extras: { learnDesktop: { introDone: true } } } },
    contents: new Map(),
  };
}
