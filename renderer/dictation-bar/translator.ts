/*
 * Sets the bar's language as the module loads, US English if none fits.
 */
import { chooseLanguage, language, t } from '../../catalogs/app-language.ts';
import { isAppLanguage } from '../../catalogs/languages.ts';

const given = window.dictationBar?.language;

/** Choosing another reloads the page. */
chooseLanguage(isAppLanguage(given) ? given : 'en-US');

export { language, t };
