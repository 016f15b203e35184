import { chooseLanguage, language, t } from '../../catalogs/app-language.ts';
import { isAppLanguage } from '../../catalogs/languages.ts';
import type { PanelBridge } from '../../main/live/panel/panel-bridge.ts';

declare const panel: PanelBridge;

/** The only road of both pages to the core. */
export const bridge = panel;

/** Choosing another language reloads the page. */
chooseLanguage(isAppLanguage(bridge.language) ? bridge.language : 'en-US');

export { language, t };
