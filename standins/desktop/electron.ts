/**
 * What the application imports as `electron` where Electron's own program can't be had: the members it uses,
 * with Chromium to show its windows and a page, the desktop, for everything the system shows around them.
 */
import './computer/platform.ts';
import './computer/clock.ts';
import './computer/held-files.ts';
import './application/other-systems.ts';
import './programs/starting.ts';
import './driver/driven.ts';

export { app } from './application/app.ts';
export { nativeImage } from './application/native-image.ts';
export { utilityProcess } from './application/utility-process.ts';
export { desktopCapturer } from './computer/desktop-capturer.ts';
export { nativeTheme } from './computer/native-theme.ts';
export { powerMonitor, powerSaveBlocker } from './computer/power.ts';
export { safeStorage } from './computer/safe-storage.ts';
export { screen } from './computer/screen.ts';
export { systemPreferences } from './computer/system-preferences.ts';
export { ClipboardItem, clipboard } from './desktop-page/clipboard.ts';
export { dialog } from './desktop-page/dialog.ts';
export { globalShortcut } from './desktop-page/global-shortcut.ts';
export { Menu, MenuItem, ShareMenu } from './desktop-page/menu.ts';
export { Notification } from './desktop-page/notification.ts';
export { shell } from './desktop-page/shell.ts';
export { Tray } from './desktop-page/tray.ts';
export { ipcMain } from './pages/ipc.ts';
export { protocol, session } from './windows/session.ts';
export { View, WebContentsView } from './windows/views.ts';
export { BrowserWindow } from './windows/window.ts';
