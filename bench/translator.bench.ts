import { createTranslator, type TextKey } from '../catalogs/translator.ts';
import type { Benchmark } from './benchmark.ts';

const LOOKUPS = 200_000;
const ROWS: TextKey[] = ['settings.title', 'todos.mark-as-done', 'files.download', 'agent.request.approve'];

/** Milliseconds for so many lookups are thousandths of a microsecond for one. */
function microseconds(lookUp: (row: number) => string): number {
  for (let row = 0; row < LOOKUPS; row++) lookUp(row);
  const begun = performance.now();
  for (let row = 0; row < LOOKUPS; row++) lookUp(row);
  return ((performance.now() - begun) * 1000) / LOOKUPS;
}

const t = createTranslator('ja-JP');

export const benchmarks: Benchmark[] = [
  {
    name: 'microseconds to look up a plain text, as lists do for each row',
    limit: 0.5,
    run: () => microseconds((row) => t(ROWS[row % ROWS.length] ?? 'settings.title')),
  },
  {
    name: 'microseconds to look up and fill a text that depends on a number',
    limit: 3,
    run: () => microseconds((count) => t('files.count', { count })),
  },
];
