import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'units',
          css: { include: [/tokens\.css/] },
          testTimeout: 20_000,
          include: [
            'main/**/*.test.ts',
            'catalogs/**/*.test.ts',
            'renderer/**/*.test.ts',
            'standins/**/*.test.ts',
          ],
        },
      },
      {
        test: {
          name: 'application',
          include: ['e2e/**/*.test.ts'],
          // A slow machine may take its time, as long as what a person waits for comes.
          testTimeout: 120_000,
          hookTimeout: 60_000,
          expect: { poll: { timeout: 15_000 } },
        },
      },
    ],
  },
});
