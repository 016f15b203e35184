import { expect, test } from 'vitest';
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
