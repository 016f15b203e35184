/** Menus: the application's own, those of tray items and those that open over a window. */
import { EventEmitter } from 'node:events';
import { applicationEvents } from '../application/events.ts';
import type { Like } from '../application/like.ts';
import { type MenuRow, PAGE_MENU } from '../pages/page-menu.ts';
import { showDesktop } from '../windows/browser-windows.ts';
import type { WebContents } from '../windows/web-contents.ts';
import { BrowserWindow } from '../windows/window.ts';
import { canonical, canonicalOf, type PressedKey, shownKeys } from './accelerator.ts';
import { drawOnDesktop, html, type Markup, type OnPress } from './desktop.ts';
import { type Role, roleItem } from './menu-roles.ts';
import { noteOutside } from './outside.ts';
import { drawPicture } from './picture.ts';

interface ItemOptions extends Omit<Electron.MenuItemConstructorOptions, 'submenu' | 'click'> {
  submenu?: ItemOptions[] | Menu;
  click?: (item: MenuItem, window: BrowserWindow | undefined, event: object) => void;
}

/** What may change while the menu is in use is read anew at every drawing. */
export class MenuItem implements Like<Electron.MenuItem, MenuItem, 'submenu' | 'role'> {
  readonly id: string;
  readonly type: NonNullable<ItemOptions['type']>;
  readonly role: Role | undefined;
  readonly accelerator: string | null;
  readonly icon: ItemOptions['icon'];
  readonly submenu: Menu | undefined;
  readonly #click: ItemOptions['click'];
  label: string;
  sublabel: string;
  enabled: boolean;
  visible: boolean;
  checked: boolean;

  constructor(options: ItemOptions) {
    const own = roleItem(options.role);
    this.id = options.id ?? '';
    this.role = options.role;
    this.label = drawn(options.label ?? own.label ?? '');
    this.sublabel = drawn(options.sublabel ?? '');
    this.accelerator = options.accelerator ?? own.accelerator ?? null;
    this.icon = options.icon;
    this.submenu = Array.isArray(options.submenu) ? Menu.buildFromTemplate(options.submenu) : options.submenu;
    this.type = options.type ?? (this.submenu ? 'submenu' : 'normal');
    this.enabled = options.enabled ?? true;
    this.visible = options.visible ?? true;
    this.checked = options.checked ?? false;
    this.#click = options.click;
  }

  choose(): void {
    if (!this.enabled) return;
    if (this.type === 'checkbox') this.checked = !this.checked;
    const front = BrowserWindow.getFocusedWindow() ?? undefined;
    if (this.#click) this.#click(this, front, {});
    else roleItem(this.role).act?.(front);
  }
}

/** A single "&" only names a row's key. */
const drawn = (text: string) => text.replace(/&(&?)/g, '$1');

interface Popup {
  menu: Menu;
  closed?: () => void;
  /** Where it is drawn. Without a window that has room for it, it is on the desktop. */
  page?: WebContents;
}

interface PopupOptions extends Pick<Electron.PopupOptions, 'callback' | 'x' | 'y'> {
  window?: BrowserWindow | null;
}

let applicationMenu: Menu | null = null;
let open: Popup | undefined;

export class Menu extends EventEmitter {
  static buildFromTemplate(template: (ItemOptions | MenuItem)[]): Menu {
    const menu = new Menu();
    for (const each of template) menu.append(each instanceof MenuItem ? each : new MenuItem(each));
    return menu;
  }
  static getApplicationMenu = () => applicationMenu;
  static setApplicationMenu(menu: Menu | null): void {
    applicationMenu = menu;
  }

  readonly items: MenuItem[] = [];

  append(item: MenuItem): void {
    this.items.push(item);
  }

  getMenuItemById(id: string): MenuItem | null {
    return this.all().find((item) => item.id === id) ?? null;
  }

  /** With those of its submenus. */
  all(): MenuItem[] {
    return this.items.flatMap((item) => [item, ...(item.submenu?.all() ?? [])]);
  }

  popup({ window = BrowserWindow.getFocusedWindow(), x, y, callback }: PopupOptions = {}): void {
    open?.menu.closePopup();
    open = {
      menu: this,
      closed: callback,
      page: window && holdsMenu(window) ? window.webContents : undefined,
    };
    if (open.page) void showInPage(open, x === undefined || y === undefined ? undefined : { x, y });
    else showDesktop();
    this.emit('menu-will-show');
  }

  closePopup(): void {
    if (open?.menu !== this) return;
    const { closed, page } = open;
    open = undefined;
    if (page && !page.isDestroyed()) page.executeJavaScript(`${PAGE_MENU}.close()`).catch(() => {});
    this.emit('menu-will-close');
    // An item that was chosen is told before the menu says that it has closed.
    setImmediate(() => closed?.());
  }
}

/** The system's own menus reach out of their window. One that is drawn in a page can't. */
function holdsMenu(window: BrowserWindow): boolean {
  const { width, height } = window.getBounds();
  return width >= 300 && height >= 240;
}

async function showInPage(popup: Popup, at: Electron.Point | undefined): Promise<void> {
  const items = popup.menu.all();
  const rowsOf = (menu: Menu): MenuRow[] =>
    menu.items
      .filter(({ visible }) => visible)
      .map((item) => {
        const { type, label, enabled, checked, accelerator, submenu } = item;
        const keys = accelerator ? shownKeys(accelerator) : '';
        const rows = submenu && rowsOf(submenu);
        return { number: items.indexOf(item), type, label, keys, enabled, checked, rows };
      });
  const opening = `${PAGE_MENU}.open(${JSON.stringify(rowsOf(popup.menu))}, ${JSON.stringify(at)})`;
  // A page that goes takes its menu along.
  const chosen = await popup.page?.executeJavaScript(opening).catch(() => undefined);
  if (open !== popup) return;
  if (typeof chosen === 'number') items[chosen]?.choose();
  popup.menu.closePopup();
}

/** The system's own menu of ways to pass something on. */
export class ShareMenu extends Menu {
  constructor({ filePaths = [], texts = [], urls = [] }: Electron.SharingItem) {
    super();
    for (const each of [...filePaths, ...texts, ...urls]) {
      this.append(new MenuItem({ label: `Share ${each}`, click: () => noteOutside(each) }));
    }
  }
}

/** The rows of a menu; `chosen` hears of any choice after the item itself. */
export function drawMenu(menu: Menu, onPress: OnPress, chosen = () => {}): Markup {
  const rows = menu.items
    .filter(({ visible }) => visible)
    .map((item) => {
      if (item.type === 'separator') return html`<li role="separator"></li>`;
      const name = html`aria-label="${item.label}" aria-disabled="${String(!item.enabled)}"`;
      if (item.submenu) {
        return html`<li role="none"><span role="menuitem" aria-haspopup="menu" ${name}>${item.label}</span>
        ${drawMenu(item.submenu, onPress, chosen)}</li>`;
      }
      const press = onPress(item.label, () => {
        item.choose();
        chosen();
      });
      const state =
        item.type === 'checkbox' || item.type === 'radio'
          ? html`role="menuitem${item.type}" aria-checked="${String(item.checked)}"`
          : html`role="menuitem"`;
      const keys = item.accelerator ? shownKeys(item.accelerator) : '';
      return html`<li ${state} ${name} ${press}>${drawPicture(item.icon)}
      <span>${item.label} <small>${item.sublabel}</small></span> <kbd>${keys}</kbd></li>`;
    });
  return html`<ul role="menu">${rows}</ul>`;
}

drawOnDesktop('Application menu', (onPress) => (applicationMenu ? [drawMenu(applicationMenu, onPress)] : []));

drawOnDesktop('Context menu', (onPress) => {
  if (!open || open.page) return [];
  const { menu } = open;
  const close = () => menu.closePopup();
  return [drawMenu(menu, onPress, close), html`<button ${onPress('Close menu', close)}>Close menu</button>`];
});

/** Whoever turns to another window has pressed beside the menu, and that closes it. */
applicationEvents.on('browser-window-focus', (_event: object, window: BrowserWindow) => {
  if (open?.page && open.page !== window.webContents) open.menu.closePopup();
});

/** A key that the page leaves alone goes to the application menu, hidden items included. */
applicationEvents.on('web-contents-created', (_event: object, page: WebContents) => {
  page.on('before-input-event', (event: Electron.Event, pressed: PressedKey) => {
    if (event.defaultPrevented) return;
    const keys = canonicalOf(pressed);
    applicationMenu
      ?.all()
      .find(({ accelerator }) => accelerator && canonical(accelerator) === keys)
      ?.choose();
  });
});
