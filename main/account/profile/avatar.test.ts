import { expect, test } from 'vitest';
import { loadAvatar } from './avatar.ts';

const LARGEST = 262_144;

interface Served {
  type?: string;
  size?: number;
  status?: number;
}

function load(address: string, { type = 'image/png', size = 3, status = 200 }: Served = {}) {
  const asked: string[] = [];
  const picture = loadAvatar(address, async (input) => {
    asked.push(String(input));
    return new Response(new Uint8Array(size), { status, headers: { 'content-type': type } });
  });
  return picture.then((shown) => ({ shown, asked }));
}

test('gives a small picture as a data address', async () => {
  expect(await load('https://pictures.example/mika?v=2', { type: 'image/webp; charset=binary' })).toEqual({
    shown: 'data:image/webp;base64,AAAA',
    asked: ['https://pictures.example/mika?v=2&width=128'],
  });
});

test.each<[string, Served, boolean]>([
  ['the largest picture', { size: LARGEST }, true],
  ['one byte more', { size: LARGEST + 1 }, false],
  ['an empty picture', { size: 0 }, false],
  ['a drawing that can hold scripts', { type: 'image/svg+xml' }, false],
  ['a missing picture', { status: 404 }, false],
])('%s is used: %j %s', async (_what, served, used) => {
  const { shown } = await load('https://pictures.example/mika', served);
  expect(shown !== undefined).toBe(used);
});

test.each(['http://pictures.example/mika', 'mika.png'])('never asks for %s', async (address) => {
  expect(await load(address)).toEqual({ shown: undefined, asked: [] });
});
