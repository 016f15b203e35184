import { expect, test, vi } from 'vitest';
import type { AppLanguage } from '../../catalogs/languages.ts';
import type { SuggestionInput } from './next-message.ts';
import { oncePerTurn } from './once-per-turn.ts';

const exchange = (turnId: string): SuggestionInput => ({
  kind: 'agent',
  turnId,
  lastUserMessage: 'Book it',
  reply: 'Booked.',
});

test('the back end is asked once for each turn, account and language', async () => {
  const person: { id?: string; language: AppLanguage } = { id: 'mika', language: 'en-US' };
  const ask = vi.fn(async () => null);
  const next = oncePerTurn({
    ask,
    language: () => person.language,
    account: async () => person.id,
  });
  await Promise.all([next(exchange('1')), next(exchange('1'))]);
  expect(ask.mock.calls).toEqual([
    [{ kind: 'agent', lastUserMessage: 'Book it', reply: 'Booked.', language: 'en-US' }],
  ]);
  person.language = 'ja-JP';
  await next(exchange('1'));
  expect(ask).toHaveBeenCalledTimes(2);
  person.id = undefined;
  expect(await next(exchange('2'))).toBeNull();
  expect(ask).toHaveBeenCalledTimes(2);
});

test('only the turns used last are remembered', async () => {
  const ask = vi.fn(async () => 'Thanks!');
  const next = oncePerTurn({ ask, language: () => 'en-US', account: async () => 'mika' });
  for (let turn = 0; turn < 64; turn += 1) await next(exchange(String(turn)));
  await next(exchange('0'));
  await next(exchange('64'));
  ask.mockClear();
  await next(exchange('0'));
  expect(ask).not.toHaveBeenCalled();
  await next(exchange('1'));
  expect(ask).toHaveBeenCalledTimes(1);
});
