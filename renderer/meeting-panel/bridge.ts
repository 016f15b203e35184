import { isAppLanguage } from '../../catalogs/languages.ts';
import { createTranslator } from '../../catalogs/translator.ts';
import type { PanelBridge } from '../../main/live/panel/panel-bridge.ts';

declare const panel: PanelBridge;

/** The only road of both pages to the core. */
export const bridge = panel;

/** Choosing another language reloads the page. */
export const language = isAppLanguage(bridge.language) ? bridge.language : 'en-US';
export const t = createTranslator(language);
