/// <reference types="vite/types/importMeta.d.ts" />
/** Files that other programs have made, by their names in `samples/`. They travel inside the program that has the account. */
const SAMPLES = import.meta.glob<string>('./samples/*', {
  query: '?url&inline',
  import: 'default',
  eager: true,
});

export function sample(name: string): Buffer {
  const [, encoded = ''] = SAMPLES[`./samples/${name}`]?.split(';base64,') ?? [];
  if (!encoded) throw new Error(`There is no sample ${name}.`);
  return Buffer.from(encoded, 'base64');
}
