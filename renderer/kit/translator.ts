import { createTranslator } from '../../catalogs/translator.ts';
import { bridge } from './bridge.ts';

/** A window speaks one language for as long as its page lives: choosing another reloads the page. */
export const language = bridge.language;
export const t = createTranslator(language);
