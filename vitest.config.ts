import { defineConfig } from 'vitest/config';

/** A slow machine may take its time, as long as what is waited for comes. */
const PATIENCE = { poll: { timeout: 20_000 } };
const WITH_A_BROWSER = ['e2e/**/*.test.ts', 'standins/desktop/desktop.test.ts'];

export default defineConfig({
  test: {
    // Each whole-application test is a browser and several programs.
    maxWorkers: '60%',
    projects: [
      {
        test: {
          name: 'units',
          include: ['{main,catalogs,renderer,standins}/**/*.test.ts'],
          exclude: WITH_A_BROWSER,
          // Reading the modules anew for each file costs three times what the tests do.
          isolate: false,
          restoreMocks: true,
          unstubEnvs: true,
          unstubGlobals: true,
          css: { include: [/tokens\.css/] },
          testTimeout: 60_000,
          expect: PATIENCE,
        },
      },
      {
        test: {
          name: 'application',
          include: WITH_A_BROWSER,
          testTimeout: 180_000,
          hookTimeout: 60_000,
          expect: PATIENCE,
        },
      },
    ],
  },
});
