import { defineConfig } from 'vitest/config';

const IN_THE_GALLERY = ['e2e/kit/*.test.ts', 'e2e/composer/field.test.ts'];
const IN_A_BROWSER = ['e2e/**/*.test.ts', 'standins/desktop/desktop.test.ts'];

// Reading the modules anew for each file costs three times what the small tests do.
const EVERY_TEST = { isolate: false };
const SMALL = {
  ...EVERY_TEST,
  expect: { poll: { timeout: 20_000 } },
  restoreMocks: true,
  unstubEnvs: true,
  unstubGlobals: true,
  testTimeout: 60_000,
};
const LARGE = {
  ...EVERY_TEST,
  // A slow machine may take its time, as long as what is waited for comes.
  expect: { poll: { timeout: 60_000 } },
  testTimeout: 300_000,
  hookTimeout: 120_000,
};

const { databaseHere } = await import(new URL('scripts/prepare.mjs', import.meta.url).href);
/** The same database as in the application that the tests start. */
const INSTALLED = { alias: { 'better-sqlite3-multiple-ciphers': databaseHere() } };

export default defineConfig({
  test: {
    // Each whole-application test is a browser and several programs: more at once are no sooner done.
    maxWorkers: '60%',
    projects: [
      { name: 'core', include: ['{main,catalogs,standins}/**/*.test.ts'], exclude: IN_A_BROWSER, ...SMALL },
      {
        name: 'pages',
        include: ['renderer/**/*.test.ts'],
        setupFiles: ['renderer/kit/surroundings.fixture.ts'],
        css: { include: [/tokens\.css/] },
        ...SMALL,
      },
      { name: 'gallery', include: IN_THE_GALLERY, ...LARGE },
      { name: 'application', include: IN_A_BROWSER, exclude: IN_THE_GALLERY, ...LARGE },
    ].map((test) => ({ test, resolve: INSTALLED })),
  },
});
