/**
 * What a right click on text opens, in every window. Electron has no menu of its own: it only tells where one is
 * wanted, and not even that where the page has taken the click for a menu that it asks for itself.
 */
import { app, BrowserWindow, Menu, type WebContents } from 'electron';
import { t } from '../../../catalogs/app-language.ts';
import { withoutWaiting } from '../../base/without-waiting.ts';
import { editItems } from './app-menu.ts';
import { hint, type MenuItem } from './menu-row.ts';
import { inSystemTerms } from './system-terms.ts';

const run = withoutWaiting('[menus] a field could not be edited:');

export function offerTextMenus(platform: NodeJS.Platform): void {
  app.on('web-contents-created', (_event, page) => {
    page.on('context-menu', (_event, { isEditable, selectionText, frame, menuSourceType, x, y }) => {
      const window = BrowserWindow.fromWebContents(page) ?? undefined;
      const copy: MenuItem[] = selectionText.trim() ? [{ role: 'copy', label: t('menu.copy') }] : [];
      const items = isEditable ? fieldItems(page, platform) : copy;
      // Windows closes only the menu of an active window when the person clicks somewhere else.
      const staysOpen = platform === 'win32' && window?.isFocusable() === false;
      if (items.length === 0 || staysOpen) return;
      Menu.buildFromTemplate(inSystemTerms(items, platform)).popup({
        window,
        frame: frame ?? undefined,
        sourceType: menuSourceType,
        // Else it opens at the pointer.
        ...(menuSourceType === 'keyboard' && { x, y }),
      });
    });
  });
}

function fieldItems(page: WebContents, platform: NodeJS.Platform): MenuItem[] {
  const redoKeys = platform === 'win32' ? 'Control+Y' : 'Shift+Command+Z';
  return editItems(platform).map((item) => {
    const { role, label } = item;
    if (role !== 'undo' && role !== 'redo') return item;
    const keys = role === 'undo' ? 'CommandOrControl+Z' : redoKeys;
    return { label, ...hint(keys), click: () => run(() => stepInHistory(page, role)) };
  });
}

/**
 * The message box keeps a history of its own. Chromium knows only what it has edited itself, and would take back what
 * was typed in another field: so the field is asked first.
 */
async function stepInHistory(page: WebContents, step: 'undo' | 'redo'): Promise<void> {
  const inputType = step === 'undo' ? 'historyUndo' : 'historyRedo';
  const asked = `new InputEvent('beforeinput', { inputType: '${inputType}', bubbles: true, cancelable: true })`;
  if (await page.executeJavaScript(`document.activeElement.dispatchEvent(${asked})`)) page[step]();
}
