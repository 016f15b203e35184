import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'units',
          css: { include: [/tokens\.css/] },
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
          testTimeout: 60_000,
          hookTimeout: 60_000,
          fileParallelism: true,
        },
      },
    ],
  },
});
