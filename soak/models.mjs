/**
 * Random models of services: the test of each plays a story for every seed, against the services themselves, and checks
 * what must hold whatever happened. `npm test` plays the first few, `npm run soak -- dictation` as many as stand here.
 */
export const MODELS = {
  dictation: { file: 'main/dictation/random-days.test.ts', stories: 2000 },
  meetings: { file: 'main/meetings/host/host-story.test.ts', stories: 2000 },
  library: { file: 'main/library/living-world.test.ts', stories: 200 },
  accounts: { file: 'main/library/two-accounts.test.ts', stories: 100 },
  /** A year of three people's daily use takes some ten seconds. */
  year: { file: 'main/wiring/year/random-year.test.ts', stories: 5 },
};
