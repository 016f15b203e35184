/**
 * The language that the core speaks, and each page. `t` is a live binding: a service that reads it when it makes a
 * text speaks the new language from the next text on, and none keeps a translator of its own.
 */
import type { AppLanguage } from './languages.ts';
import { createTranslator, type Translate } from './translator.ts';

export let language: AppLanguage = 'en-US';
export let t: Translate = createTranslator(language);

export function chooseLanguage(chosen: AppLanguage): void {
  language = chosen;
  t = createTranslator(chosen);
}
