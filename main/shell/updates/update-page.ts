/// <reference path="./page-assets.d.ts" />

import textFont from '@fontsource-variable/inter/files/inter-latin-wght-normal.woff2?inline';
import { language, t } from '../../../catalogs/app-language.ts';
import headingFont from './fonts/manrope.woff2?inline';
import page from './update-page.html?raw';

/** The update window's document as an address. It is whole in itself: it loads nothing and has no road to the core. */
export function updatePage(): string {
  const filled = page
    .replace('lang="en"', `lang="${language}"`)
    .replaceAll('{title}', t('updates.window'))
    .replace('{textFont}', textFont)
    .replace('{headingFont}', headingFont);
  return `data:text/html;charset=utf-8,${encodeURIComponent(filled)}`;
}
