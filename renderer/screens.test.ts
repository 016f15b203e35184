import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';

const CODE_IMPORT = /^(?:import|export) (?!type )[^;]*?from '(\.[^']+)'/gms;

test('no two folders of screens import each other: what both draw has a folder of its own', () => {
  const imports = new Set<string>();
  const files = readdirSync(import.meta.dirname, { recursive: true, encoding: 'utf8' });
  for (const file of files.filter((name) => /\.tsx?$/.test(name))) {
    const text = readFileSync(join(import.meta.dirname, file), 'utf8');
    for (const [, path = ''] of text.matchAll(CODE_IMPORT)) {
      const [folder = ''] = file.split(/[\\/]/);
      const [other = ''] = join(file, '..', path).split(/[\\/]/);
      if (folder !== other) imports.add(`${folder} ${other}`);
    }
  }

  expect(imports).toContain('window settings');
  const isMutual = (pair: string) => imports.has(pair.split(' ').reverse().join(' '));
  expect([...imports].filter(isMutual)).toEqual([]);
});
