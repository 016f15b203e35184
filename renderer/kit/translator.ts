import { chooseLanguage, language, t } from '../../catalogs/app-language.ts';
import { bridge } from './bridge.ts';

/** A window speaks one language for as long as its page lives: choosing another reloads the page. */
chooseLanguage(bridge.language);

export { language, t };
