/** The system's own menu items: their words, their keys and what they do to the window in front. */
import { app } from '../application/app.ts';
import { machine, played } from '../computer/platform.ts';
import type { EditCommand } from '../windows/web-contents.ts';
import type { BrowserWindow } from '../windows/window.ts';

export type Role = NonNullable<Electron.MenuItemConstructorOptions['role']>;

interface RoleItem {
  label: string;
  accelerator?: string;
  act?: (front?: BrowserWindow) => void;
}

/** Where the system played has the keys of the real one, Chromium edits by itself, and must not do it twice. */
const EDITS_BY_ITSELF = (played === 'darwin') === (machine === 'darwin');

const edit = (label: string, accelerator: string | undefined, command: EditCommand): RoleItem => ({
  label,
  accelerator: EDITS_BY_ITSELF ? undefined : accelerator,
  act: (front) => void front?.webContents.edit(command),
});

const ITEMS: Partial<Record<Role, RoleItem>> = {
  about: { label: 'About', act: () => app.showAboutPanel() },
  quit: { label: 'Quit', accelerator: 'CommandOrControl+Q', act: () => app.quit() },
  hide: { label: 'Hide', accelerator: 'CommandOrControl+H', act: () => app.hide() },
  hideOthers: { label: 'Hide Others' },
  unhide: { label: 'Show All', act: () => app.show() },
  minimize: { label: 'Minimize', accelerator: 'CommandOrControl+M', act: (front) => front?.minimize() },
  zoom: { label: 'Zoom' },
  front: { label: 'Bring All to Front' },
  close: { label: 'Close Window', accelerator: 'CommandOrControl+W', act: (front) => front?.close() },
  togglefullscreen: {
    label: 'Toggle Full Screen',
    act: (front) => front?.setFullScreen(!front.isFullScreen()),
  },
  reload: { label: 'Reload', act: (front) => front?.webContents.reload() },
  toggleDevTools: { label: 'Toggle Developer Tools' },
  undo: edit('Undo', 'CommandOrControl+Z', 'undo'),
  redo: edit('Redo', 'Shift+CommandOrControl+Z', 'redo'),
  cut: edit('Cut', 'CommandOrControl+X', 'cut'),
  copy: edit('Copy', 'CommandOrControl+C', 'copy'),
  paste: edit('Paste', 'CommandOrControl+V', 'paste'),
  pasteAndMatchStyle: edit('Paste and Match Style', undefined, 'pasteAndMatchStyle'),
  delete: edit('Delete', undefined, 'delete'),
  selectAll: edit('Select All', 'CommandOrControl+A', 'selectAll'),
  startSpeaking: { label: 'Start Speaking' },
  stopSpeaking: { label: 'Stop Speaking' },
  shareMenu: { label: 'Share' },
  window: { label: 'Window' },
  help: { label: 'Help' },
};

export function roleItem(role: Role | undefined): Partial<RoleItem> {
  return (role && ITEMS[role]) ?? {};
}
