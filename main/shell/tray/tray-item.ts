/**
 * The tray item as it stands: beside the clock on Windows, in the menu bar of a Mac. Its menu is only set again when
 * it would read differently, since a menu that the person has open closes then.
 */
import { app, type BrowserWindow, Menu, type NativeImage, Notification, nativeTheme, Tray } from 'electron';
import { t } from '../../../catalogs/app-language.ts';
import { isFirstTime } from '../../base/first-time.ts';
import type { MenuItem } from '../menus/menu-row.ts';
import { inSystemTerms, literal } from '../menus/system-terms.ts';
import { watchWindowsTrayTheme } from './taskbar-theme.ts';
import { RUNNING_TIME_ID, readsLike } from './tray-menu.ts';
import { imageOf, TRAY_ICONS, type TrayVariant } from './tray-pictures.ts';
import { drawWindowsIcon } from './windows-icon.ts';

export interface TrayItemDeps {
  platform: NodeJS.Platform;
  inUserData: (...path: string[]) => string;
  /** On Windows, the window that hears of the system's changes. */
  systemWindow?: BrowserWindow;
  showWindows: () => unknown;
  /** The pictures are others now. */
  redrawn: () => void;
}

export type TrayItem = ReturnType<typeof createTrayItem>;

export function createTrayItem({ platform, inUserData, systemWindow, showWindows, redrawn }: TrayItemDeps) {
  const isWindows = platform === 'win32';
  const isDev = !app.isPackaged;
  let taskbarDark = nativeTheme.shouldUseDarkColorsForSystemIntegratedUI;
  let pictures = drawPictures();
  let shownPicture = pictures.idle;
  let shownRows: MenuItem[] = [];
  let menu: Menu | undefined;

  const item = new Tray(shownPicture);
  item.setToolTip(isWindows && isDev ? 'Noriva (DEV)' : app.getName());
  if (isDev && !isWindows) item.setTitle('DEV');
  if (isWindows) {
    item.on('click', showWindows);
    if (isFirstTime(inUserData('tray-hint-shown'))) showHint();
  }
  if (systemWindow) {
    watchWindowsTrayTheme({
      window: systemWindow,
      changed(dark) {
        taskbarDark = dark;
        pictures = drawPictures();
        redrawn();
      },
      failed: (failure) => console.error('[tray] Cannot read the Windows taskbar theme:', failure),
    });
  }

  function drawPictures(): Record<TrayVariant, NativeImage> {
    return { idle: trayImage('idle'), active: trayImage('active') };
  }

  function trayImage(variant: TrayVariant): NativeImage {
    if (!isWindows) return imageOf(TRAY_ICONS[variant]);
    return drawWindowsIcon({ variant, dark: taskbarDark, isDev, folder: inUserData('tray') });
  }

  return {
    show(variant: TrayVariant, rows: MenuItem[]): void {
      const picture = pictures[variant];
      if (picture !== shownPicture) item.setImage(picture);
      if (!readsLike(rows, shownRows)) {
        menu = Menu.buildFromTemplate(inSystemTerms(rows, platform));
        item.setContextMenu(menu);
      }
      const time = rows.find(({ id }) => id === RUNNING_TIME_ID)?.label;
      const timeRow = menu?.getMenuItemById(RUNNING_TIME_ID);
      if (time && timeRow) timeRow.label = literal(time);
      shownPicture = picture;
      shownRows = rows;
    },
  };
}

/** Windows puts a new item where nobody sees it. */
function showHint(): void {
  if (!Notification.isSupported()) return;
  new Notification({ title: t('tray.hint-title'), body: t('tray.hint-body') }).show();
}
