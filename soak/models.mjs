/**
 * Random models of single services: the test of each plays a story for every seed, against the service itself, and
 * checks what must hold whatever happened. `npm test` plays the first few, `npm run soak -- dictation` many more.
 */
export const MODELS = {
  dictation: 'main/dictation/random-days.test.ts',
  meetings: 'main/meetings/host/host-story.test.ts',
  library: 'main/library/living-world.test.ts',
  accounts: 'main/library/two-accounts.test.ts',
};
