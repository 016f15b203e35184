/**
 * Draws the pictures of the tray and its menu again, and a development run's icon, from the marks that the pages show:
 *
 *   node main/shell/tray/pictures/draw.mjs
 *
 * Those of the tray are drawn for ordinary screens and, under "@2x", for fine ones.
 */
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright-core';
import { runnerImport } from 'vite';

const at = (path) => fileURLToPath(new URL(path, import.meta.url));
const load = async (path) => (await runnerImport(at(path), { configFile: false, logLevel: 'error' })).module;

const marks = await load('../../../../renderer/kit/icons/marks.ts');
const { findBrowser } = await load('../../../../standins/desktop/browser/find-browser.ts');

/** On the ring itself, with air around it. It fills whole pixels of the small picture. */
const activeRing = `<svg viewBox="0 0 18 18">
  <mask id="air"><path fill="#fff" d="M0 0h18v18H0z"/><circle cx="14" cy="14" r="4.5"/></mask>
  <g mask="url(#air)">${marks.norivaRing}</g><circle cx="14" cy="14" r="3"/></svg>`;

const TRAY = 18;
const MENU = 16;
const PICTURES = {
  idle: [TRAY, marks.norivaRing],
  active: [TRAY, activeRing],
  'taking-notes': [MENU, marks.norivaGradient],
  claude: [MENU, marks.claude],
  codex: [MENU, marks.codex],
  tovra: [MENU, marks.tovra],
  antigravity: [MENU, readFileSync(at('../../../../renderer/kit/marks/antigravity.svg'), 'utf8')],
  acp: [MENU, '<svg viewBox="0 0 16 16"><circle cx="8" cy="8" r="5"/></svg>'],
};

/** As a Mac's dock wants it, with air around a plate. */
const developmentIcon = `<style>
    body { margin: 0 }
    main { position: absolute; inset: 50px; border-radius: 92px; background: #1d1f25 }
    svg { position: absolute; inset: 46px 86px auto; width: 240px }
    p { position: absolute; inset: auto 0 42px; margin: 0; color: #f7cf6b; text-align: center;
        font: 700 56px system-ui, sans-serif; letter-spacing: 10px; text-indent: 10px }
  </style><main>${marks.norivaGradient}<p>DEV</p></main>`;

const browser = await chromium.launch({ executablePath: findBrowser() });
for (const [suffix, deviceScaleFactor] of [
  ['', 1],
  ['@2x', 2],
]) {
  const page = await browser.newPage({ deviceScaleFactor });
  for (const [name, [size, drawing]] of Object.entries(PICTURES)) {
    await page.setViewportSize({ width: size, height: size });
    await page.setContent(
      `<style>body { margin: 0 } svg { display: block; width: ${size}px; height: ${size}px }</style>${drawing}`,
    );
    await page.screenshot({ path: at(`./${name}${suffix}.png`), omitBackground: true });
  }
}
const page = await browser.newPage({ viewport: { width: 512, height: 512 } });
await page.setContent(developmentIcon);
await page.screenshot({ path: at('../../../../resources/icon-dev.png'), omitBackground: true });
await browser.close();
