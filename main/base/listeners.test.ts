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

test('who is sent away while all are told hears nothing more', () => {
  const { add, tell } = createListeners<[]>();
  const told: string[] = [];
  add(() => {
    told.push('first');
    stop();
  });
  const stop = add(() => told.push('second'));
  tell();
  expect(told).toEqual(['first']);
});
