/*
 * Keeps the application's tray items in one set and draws each that is still in it as a button,
 * followed by its menu if it has one. Constructing an item adds it and destroying removes it, so
 * membership alone decides whether it is destroyed. The setters only store values, which the
 * drawing function reads when it runs. A press comes back to the item as its `click` event.
 */
import { EventEmitter } from 'node:events';
import { drawOnDesktop, html } from './desktop.ts';
import { createEvent } from './event.ts';
import { drawMenu, type Menu } from './menu.ts';
import { type NativeImage, nativeImage } from './native-image.ts';

type Members = 'setToolTip' | 'setTitle' | 'destroy' | 'isDestroyed';

const items = new Set<Tray>();

/** An item in the menu bar or beside the clock. */
export class Tray extends EventEmitter implements Pick<Electron.Tray, Members> {
  image: NativeImage | string;
  toolTip = '';
  title = '';
  menu: Menu | null = null;

  constructor(image: NativeImage | string) {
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
    // A string is taken as the path of a picture file.
    const picture = typeof item.image === 'string' ? nativeImage.createFromPath(item.image) : item.image;
    const click = onPress(item.toolTip, () => item.emit('click', createEvent({})));
    return [
      html`<button aria-label="${item.toolTip}" ${click}>
        <img alt="" height="18" src="${picture.toDataURL()}"> ${item.title}</button>`,
      ...(item.menu ? [drawMenu(item.menu, onPress)] : []),
    ];
  }),
);
