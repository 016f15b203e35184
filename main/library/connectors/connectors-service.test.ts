import { expect, test, vi } from 'vitest';
import { MIKA, startSetting } from '../../../standins/services/back-end/client.fixture.ts';
import type { ConnectorSearch } from '../../account/back-end/connectors.ts';
import { readCatalog, searchCatalog } from './catalog.ts';
import { CONNECTORS_CACHE_KEY } from './connectors.ts';
import { createConnectors } from './connectors-service.ts';

const entry = (slug: string, name = slug) => ({ slug, name, connection: { state: 'not_connected' } });

test('the catalog has each connector once, in its first place with its last fields, and no hidden one', async () => {
  const listConnectors = vi.fn(async ({ cursor }: ConnectorSearch) => ({
    popular: [entry('composio'), entry('b', 'early')],
    sections: [{ id: 's', name: 'Section', connectors: [entry('c'), entry('composio')] }],
    connectors: cursor ? [entry('b', 'late'), entry('d')] : [entry('a'), entry('composio')],
    nextCursor: 'again',
    totalItems: 5,
  }));
  const { connectors, ...lists } = await readCatalog({ listConnectors });
  expect(connectors.map(({ name }) => name)).toEqual(['late', 'c', 'a', 'd']);
  expect(connectors[1]).toEqual({
    slug: 'c',
    name: 'c',
    logoUrl: '',
    categories: [],
    connection: { state: 'not_connected', accounts: [] },
  });
  expect(lists).toEqual({ popular: ['b'], sections: [{ id: 's', name: 'Section', slugs: ['c'] }] });
  expect(listConnectors).toHaveBeenCalledTimes(2);
  expect(await searchCatalog({ listConnectors }, 'abc')).toMatchObject({
    connectors: [{ slug: 'a' }],
    totalItems: 4,
  });

  const endless = async ({ cursor = '' }: ConnectorSearch) => ({
    connectors: [entry(cursor)],
    nextCursor: `${cursor}+`,
    totalItems: 0,
  });
  expect((await readCatalog({ listConnectors: endless })).connectors).toHaveLength(20);
});

async function open(answer = () => new Response()) {
  const { services, clientOf } = await startSetting();
  const kept = new Map<string, unknown>();
  const signIn = { generation: 1 };
  const fetch = vi.fn(async () => answer());
  const onDoubt = vi.fn();
  const connectors = createConnectors({
    onDoubt,
    api: clientOf(MIKA),
    cache: { get: async (key) => kept.get(key), put: async (key, value) => void kept.set(key, value) },
    generation: () => signIn.generation,
    drawSvg: async (svg) =>
      svg.length > 4 ? undefined : { png: Buffer.from(svg), width: 1, height: 1, fills: false },
    fetch,
  });
  return { services, kept, signIn, fetch, connectors, onDoubt };
}

test('a catalog that was read across a change or a sign-in is neither shared nor kept', async () => {
  const { services, kept, signIn, connectors } = await open();
  for (const overtake of [() => connectors.authorize('zoom', true), () => (signIn.generation += 1)]) {
    const read = services.hold('GET /agents/connectors');
    signIn.generation += 1;
    connectors.warm();
    const shared = connectors.catalog();
    await read.arrived;
    await overtake();
    const fresh = await connectors.catalog();
    expect(fresh.connectors.find(({ slug }) => slug === 'zoom')?.connection.state).toBe('connecting');
    read.release();
    await shared;
    expect(kept.size).toBe(0);
  }

  connectors.warm();
  const catalog = await connectors.catalog();
  expect(kept.get(CONNECTORS_CACHE_KEY)).toBe(catalog);
  connectors.warm();
  await connectors.catalog();
  expect(kept.get(CONNECTORS_CACHE_KEY)).toBe(catalog);
});

test('an entry that does not read costs no other', async () => {
  const page = { connectors: [entry('a'), { slug: 'b' }, null, entry('c')], totalItems: 4 };
  const listConnectors = async () => JSON.parse(JSON.stringify(page));
  expect((await readCatalog({ listConnectors })).connectors).toMatchObject([{ slug: 'a' }, { slug: 'c' }]);
});

const image = { 'content-type': 'image/png; q=1' };

test.each([
  ['as large as may be', 262_144, { headers: image }, true],
  ['a byte larger', 262_145, { headers: image }, false],
  ['said to be larger', 1, { headers: { ...image, 'content-length': '262145' } }, false],
  ['empty', 0, { headers: image }, false],
  ['no picture', 1, { headers: { 'content-type': 'text/html' } }, false],
  ['refused', 1, { headers: image, status: 404 }, false],
])('a logo that is %s', async (_case, bytes, init, isKept) => {
  const { fetch, connectors } = await open(() => new Response(new Uint8Array(bytes), init));
  const logo = () => connectors.logo('https://logos.example/a');
  const expected = isKept ? `data:image/png;base64,${Buffer.alloc(bytes).toString('base64')}` : null;
  expect([...(await Promise.all([logo(), logo()])), await logo()]).toEqual(Array(3).fill(expected));
  expect(fetch).toHaveBeenCalledTimes(isKept ? 1 : 2);
});

test('a logo that comes after its account has left is not kept for the next', async () => {
  const { kept, signIn, connectors } = await open(() => {
    signIn.generation += 1;
    return new Response('picture', { headers: image });
  });
  await connectors.logo('https://logos.example/a');
  expect(kept.size).toBe(0);
});

test('an account that was disconnected without an answer is looked for', async () => {
  const { services, connectors, onDoubt } = await open();
  const { connectors: entries } = await connectors.catalog();
  const connected = entries.find(({ connection }) => connection.accounts.length > 0);
  const { slug = '', connection } = connected ?? {};
  services.disturb('POST /agents/connectors/{slug}/disconnect', 'answer lost');
  await expect(connectors.disconnect(slug, connection?.accounts[0]?.id ?? '')).rejects.toThrow();
  expect(onDoubt).toHaveBeenCalledOnce();
});
