import { expect, test } from 'vitest';
import { openStore } from '../account/stores/local-store.ts';
import { createLocalCache } from './local-cache.ts';
import { createUseStamps } from './use-stamps.ts';

const MIB = 1024 * 1024;

function open() {
  const store = openStore(':memory:', Buffer.alloc(32));
  const log: string[] = [];
  // All in one instant: what was written first is known all the same.
  const nextStamp = createUseStamps(() => 1_000);
  return {
    store,
    ...createLocalCache({ openStore: async () => store, nextStamp, log: (line) => log.push(line) }),
    log,
  };
}

test('what was written longest ago makes way, however often it is read', async () => {
  const { get, put } = open();
  for (let key = 0; key < 1000; key++) await put(`key ${key}`, key);
  expect(await get('key 0')).toBe(0);
  await put('key 1000', { new: true });
  expect(await get('key 0')).toBeUndefined();
  expect(await get('key 1')).toBe(1);
  expect(await get('key 1000')).toEqual({ new: true });
});

test('what is written stays, also when the clock was set back since the others', async () => {
  const { store, get, put } = open();
  store.saveRecords('cache-stamps', [
    { id: 'earlier', value: { used: '2030-01-01T00:00:00.000Z', bytes: 32 * MIB } },
  ]);
  await put('new', 'kept');
  expect(await get('new')).toBe('kept');
});

test('there is room for so much text, whatever a damaged stamp says', async () => {
  const { store, get, put, log } = open();
  store.saveRecords('cache-stamps', [{ id: 'damaged', value: 'damaged' }]);
  // With its quotation marks.
  const largest = 'x'.repeat(2 * MIB - 2);
  for (let key = 0; key < 16; key++) await put(`page:${key}`, largest);
  expect(await get('page:0')).toBe(largest);
  await put('page:16', 'small');
  expect(await get('page:0')).toBeUndefined();
  expect(await get('page:1')).toBe(largest);

  await expect(put('logo:https://example.com/a.png', `${largest}x`)).rejects.toThrow('Too large to keep.');
  await expect(put('nothing', undefined)).rejects.toThrow('Too large to keep.');
  expect(log).toEqual([
    '[cache] logo answer not kept: Too large to keep.',
    '[cache] nothing answer not kept: Too large to keep.',
  ]);
});
