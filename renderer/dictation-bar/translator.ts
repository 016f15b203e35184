import { isAppLanguage } from '../../catalogs/languages.ts';
import { createTranslator } from '../../catalogs/translator.ts';

const given = window.dictationBar?.language;

/** Choosing another reloads the page. */
export const language = isAppLanguage(given) ? given : 'en-US';
export const t = createTranslator(language);
