/**
 * What the application imports as `electron` where Electron's own program can't be had: the members it uses,
 * with Chromium to show its windows and a page, the desktop, for everything the system shows around them.
 */
import './platform.ts';
import './driven.ts';

export { app } from './app.ts';
export { ClipboardItem, clipboard } from './clipboard.ts';
export { desktopCapturer } from './desktop-capturer.ts';
export { dialog } from './dialog.ts';
export { globalShortcut } from './global-shortcut.ts';
export { ipcMain } from './ipc.ts';
export { Menu, MenuItem, ShareMenu } from './menu.ts';
export { nativeImage } from './native-image.ts';
export { nativeTheme } from './native-theme.ts';
export { Notification } from './notification.ts';
export { powerMonitor, powerSaveBlocker } from './power.ts';
export { safeStorage } from './safe-storage.ts';
export { screen } from './screen.ts';
export { protocol, session } from './session.ts';
export { shell } from './shell.ts';
export { systemPreferences } from './system-preferences.ts';
export { Tray } from './tray.ts';
export { utilityProcess } from './utility-process.ts';
export { View, WebContentsView } from './views.ts';
export { BrowserWindow } from './window.ts';
