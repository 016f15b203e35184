import { EventEmitter } from 'node:events';
import { createEvent } from '../application/events.ts';
import type { Like } from '../application/like.ts';
import type { NativeImage } from '../application/native-image.ts';
import { requireReady } from '../application/refusals.ts';
import { drawOnDesktop, html } from './desktop.ts';
import { drawMenu, type Menu } from './menu.ts';
import { drawPicture } from './picture.ts';

const items = new Set<Tray>();

/** An item in the menu bar or beside the clock. */
export class Tray extends EventEmitter implements Like<Electron.Tray, Tray, 'setImage' | 'setContextMenu'> {
  image: NativeImage | string;
  toolTip = '';
  title = '';
  menu: Menu | null = null;

  constructor(image: NativeImage | string) {
    requireReady('Tray');
    super();
    this.image = image;
    items.add(this);
  }

  isDestroyed = () => !items.has(this);
  destroy = () => void items.delete(this);

  setImage(image: NativeImage | string): void {
    this.image = image;
  }

  setToolTip(toolTip: string): void {
    this.toolTip = toolTip;
  }

  setTitle(title: string): void {
    this.title = title;
  }

  setContextMenu(menu: Menu | null): void {
    this.menu = menu;
  }
}

drawOnDesktop('Tray', (onPress) =>
  [...items].flatMap((item) => {
    const click = onPress(item.toolTip, () => item.emit('click', createEvent({})));
    return [
      html`<button aria-label="${item.toolTip}" ${click}>${drawPicture(item.image)} ${item.title}</button>`,
      ...(item.menu ? [drawMenu(item.menu, onPress)] : []),
    ];
  }),
);
