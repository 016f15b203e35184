import type { Identity } from '../sign-in/people.ts';

/** Lena has a Google and an Apple account, but none at Noriva: continuing as her makes one. */
export const lena: Identity = { firstName: 'Lena', lastName: 'Hoffmann', email: 'lena@hoffmann.example' };
