import { defineConfig } from 'vitest/config';

/** A slow machine may take its time, as long as what is waited for comes. */
const PATIENCE = { poll: { timeout: 20_000 } };
const WITH_A_BROWSER = ['e2e/**/*.test.ts', 'standins/desktop/desktop.test.ts'];

const WITHOUT_A_BROWSER = {
  exclude: WITH_A_BROWSER,
  // Reading the modules anew for each file costs three times what the tests do.
  isolate: false,
  restoreMocks: true,
  unstubEnvs: true,
  unstubGlobals: true,
  testTimeout: 60_000,
  expect: PATIENCE,
};

export default defineConfig({
  test: {
    // Each whole-application test is a browser and several programs.
    maxWorkers: '60%',
    projects: [
      { test: { name: 'core', include: ['{main,catalogs,standins}/**/*.test.ts'], ...WITHOUT_A_BROWSER } },
      {
        test: {
          name: 'pages',
          include: ['renderer/**/*.test.ts'],
          setupFiles: ['renderer/kit/surroundings.fixture.ts'],
          css: { include: [/tokens\.css/] },
          ...WITHOUT_A_BROWSER,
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
