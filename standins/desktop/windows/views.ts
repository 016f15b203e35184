/**
 * Pages that the application lays over the page of a window. Each is drawn apart, and the window's own page shows a
 * picture of it in its place: enough for what is only to be looked at and scrolled.
 */
import { EventEmitter } from 'node:events';
import type { Like } from '../application/like.ts';
import { inPassing } from '../browser/devtools.ts';
import type { WheelOverView } from '../pages/page-script.ts';
import { type PagePreferences, WebContents } from './web-contents.ts';

/** A part of a window's content, with other parts in it that it cuts off at its edges. */
export class View
  extends EventEmitter
  implements Like<Electron.View, View, 'children' | 'addChildView' | 'removeChildView'>
{
  readonly children: View[] = [];
  #around: View | undefined;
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

  /** Neither it nor a view around it is hidden. */
  isSeen(): boolean {
    return this.#visible && (this.#around?.isSeen() ?? true);
  }

  addChildView(view: View): void {
    this.children.push(view);
    view.#around = this;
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

  async scroll(wheel: WheelOverView): Promise<void> {
    await Promise.all(this.children.map((view) => view.scroll(wheel)));
  }

  protected async picture(): Promise<DrawnView['picture']> {
    return undefined;
  }

  readonly #pass = (takesKeys?: boolean) => this.emit('changed', takesKeys);
}

export class WebContentsView extends View {
  readonly webContents: WebContents;

  constructor({ webPreferences }: { webPreferences?: PagePreferences } = {}) {
    super();
    this.webContents = new WebContents(webPreferences, () => this.isSeen());
    const takesKeys = webPreferences?.focusOnNavigation !== false;
    this.webContents.on('did-finish-load', () => this.emit('changed', takesKeys));
  }

  override setBounds(bounds: Electron.Rectangle): void {
    this.webContents.place({ ...bounds, shown: true, pictured: true });
    super.setBounds(bounds);
  }

  override async scroll(wheel: WheelOverView): Promise<void> {
    if (this.webContents.isDestroyed() || this.webContents.id !== wheel.view) return;
    await this.webContents.executeJavaScript(`(${scrollUnder})(${JSON.stringify(wheel)})`);
    this.emit('changed');
  }

  protected override async picture(): Promise<DrawnView['picture']> {
    if (this.webContents.isDestroyed() || !this.webContents.getURL()) return undefined;
    return { view: this.webContents.id, address: (await this.webContents.capturePage()).toDataURL() };
  }
}

interface DrawnView {
  bounds: Electron.Rectangle;
  picture: { view: number; address: string } | undefined;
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

  content.on('changed', (takesKeys?: boolean) => {
    inPassing(draw());
    if (takesKeys) inPassing(page.executeJavaScript('document.activeElement?.blur()'));
  });
  page.on('wheel-over-view', (wheel) => inPassing(content.scroll(wheel)));
  return content;
}

/** Runs in the view's page: the innermost thing under the pointer that can still move does. */
function scrollUnder({ x, y, deltaX: left, deltaY: top }: WheelOverView): void {
  for (let box = document.elementFromPoint(x, y); box; box = box.parentElement) {
    const { scrollLeft, scrollTop } = box;
    box.scrollBy({ left, top, behavior: 'instant' });
    if (box.scrollLeft !== scrollLeft || box.scrollTop !== scrollTop) return;
  }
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
    if (picture) {
      const image = box.appendChild(
        Object.assign(new Image(), { src: picture.address, alt: '', draggable: false }),
      );
      image.dataset.viewOverPage = String(picture.view);
      image.style.pointerEvents = 'auto';
    }
    box.append(...children.map(build));
    return box;
  };
  document.getElementById(name)?.remove();
  const layer = Object.assign(build(content), { id: name });
  Object.assign(layer.style, { position: 'fixed', overflow: 'visible', pointerEvents: 'none' });
  // A page that has only begun to load again has nothing yet to draw on.
  document.documentElement?.append(layer);
}
