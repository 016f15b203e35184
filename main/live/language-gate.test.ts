import { expect, test } from 'vitest';
import { createHandClock } from '../base/fixtures/hand-clock.fixture.ts';
import { createLanguageGate } from './language-gate.ts';

test('a meeting that begins while nobody can be asked goes by the language that was known, if it is its account’s', async () => {
  let language: string | undefined = 'ja';
  const gate = createLanguageGate({
    apiFor: () => ({
      getUserSettings: async () =>
        language ? { extras: { language } } : Promise.reject(new Error('offline')),
    }),
    accountId: async () => 'mika',
    captureOn: () => true,
    onChange: () => undefined,
    schedule: createHandClock().schedule,
  });
  await gate.refreshLanguage();
  language = undefined;
  expect(await gate.readLanguage('mika')).toBe('ja');
  gate.noteLanguage('de');
  expect(await gate.readLanguage('mika')).toBe('de');
  await expect(gate.readLanguage('jonas')).rejects.toThrow('offline');
  gate.forgetLanguage();
  await expect(gate.readLanguage('mika')).rejects.toThrow('offline');
});

test('the notes of a meeting wait only a moment for an answer that doesn’t come, as after a sleep', async () => {
  const clock = createHandClock();
  const answers = [Promise.resolve({ extras: { language: 'ja' } }), new Promise<never>(() => undefined)];
  const gate = createLanguageGate({
    apiFor: () => ({ getUserSettings: () => answers.shift() ?? Promise.reject(new Error('asked again')) }),
    accountId: async () => 'mika',
    captureOn: () => true,
    onChange: () => undefined,
    schedule: clock.schedule,
  });
  await gate.refreshLanguage();
  const language = gate.readLanguage('mika');
  clock.pass(3_000);
  expect(await language).toBe('ja');
});
