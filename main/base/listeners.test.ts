import { expect, test } from 'vitest';
import { createListeners } from './listeners.ts';

test('who listens anew while all are told hears of the next only', () => {
  const { add, tell } = createListeners<[string]>();
  const told: string[] = [];
  let stop = () => {};
  const listen = (text: string) => {
    told.push(text);
    stop();
    if (told.length < 9) stop = add(listen);
  };
  stop = add(listen);
  add((text) => told.push(`${text} too`));
  tell('one');
  tell('two');
  expect(told).toEqual(['one', 'one too', 'two too', 'two']);
});
