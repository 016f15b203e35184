/**
 * Pages that the application lays over the page of a window. Each is drawn apart, and the window's own page shows a
 * picture of it in its place: enough for what is only to be looked at.
 */
import { EventEmitter } from 'node:events';
import type { Like } from '../application/like.ts';
import { inPassing } from '../browser/devtools.ts';
import { type PagePreferences, WebContents } from './web-contents.ts';

/** A part of a window's content, with other parts in it that it cuts off at its edges. */
export class View
  extends EventEmitter
  implements Like<Electron.View, View, 'children' | 'addChildView' | 'removeChildView'>
{
  readonly children: View[] = [];
  #bounds: Electron.Rectangle = { x: 0, y: 0, width: 0, height: 0 };
  #visible = true;

  getBounds = () => this.#bounds;

  setBounds(bounds: Electron.Rectangle): void {
    this.#bounds = bounds;
    this.emit('changed');
  }

  setVisible(visible: boolean): void {
    this.#visible = visible;
    this.emit('changed');
  }

  addChildView(view: View): void {
    this.children.push(view);
    view.on('changed', this.#pass);
    this.emit('changed');
  }

  removeChildView(view: View): void {
    this.children.splice(this.children.indexOf(view), 1);
    view.off('changed', this.#pass);
    this.emit('changed');
  }

  async drawn(): Promise<DrawnView> {
    const children = this.#visible ? await Promise.all(this.children.map((view) => view.drawn())) : [];
    return { bounds: this.#bounds, picture: this.#visible ? await this.picture() : undefined, children };
  }

  protected async picture(): Promise<string | undefined> {
    return undefined;
  }

  readonly #pass = () => this.emit('changed');
}

export class WebContentsView extends View {
  readonly webContents: WebContents;

  constructor({ webPreferences }: { webPreferences?: PagePreferences } = {}) {
    super();
    this.webContents = new WebContents(webPreferences);
    this.webContents.on('did-finish-load', () => this.emit('changed'));
  }

  override setBounds(bounds: Electron.Rectangle): void {
    this.webContents.place({ ...bounds, shown: true });
    super.setBounds(bounds);
  }

  protected override async picture(): Promise<string | undefined> {
    if (this.webContents.isDestroyed() || !this.webContents.getURL()) return undefined;
    return (await this.webContents.capturePage()).toDataURL();
  }
}

interface DrawnView {
  bounds: Electron.Rectangle;
  picture: string | undefined;
  children: DrawnView[];
}

/** The whole content of a window. Its page shows every change of what lies over it. */
export function contentViewOf(page: WebContents): View {
  const content = new View();
  let lastChange = 0;

  async function draw(): Promise<void> {
    lastChange += 1;
    const change = lastChange;
    const drawn = await content.drawn();
    if (change === lastChange) await page.executeJavaScript(`(${drawOverPage})(${JSON.stringify(drawn)})`);
  }

  content.on('changed', () => inPassing(draw()));
  return content;
}

/** Runs in the window's page. */
function drawOverPage(content: DrawnView): void {
  const name = 'views-over-page';
  const build = ({ bounds, picture, children }: DrawnView): HTMLElement => {
    const box = document.createElement('div');
    const [left, top, width, height] = [bounds.x, bounds.y, bounds.width, bounds.height].map(
      (each) => `${each}px`,
    );
    Object.assign(box.style, { position: 'absolute', overflow: 'hidden', left, top, width, height });
    if (picture) box.append(Object.assign(new Image(), { src: picture }));
    box.append(...children.map(build));
    return box;
  };
  document.getElementById(name)?.remove();
  const layer = Object.assign(build(content), { id: name });
  Object.assign(layer.style, { position: 'fixed', overflow: 'visible', pointerEvents: 'none' });
  document.documentElement.append(layer);
}
