/** What the sandbox uses of the platform's views. */
import type { Rectangle } from '../html-frame.ts';
import type { PlatformImage } from '../previews/thumbnails.ts';

type Refuse = (event: { preventDefault: () => void }) => void;

export interface SandboxPage {
  readonly id: number;
  on(event: 'will-navigate', listener: Refuse): unknown;
  on(event: 'will-redirect', listener: Refuse): unknown;
  setWindowOpenHandler(handler: () => { action: 'deny' }): void;
  loadURL(address: string): Promise<void>;
  capturePage(): Promise<Pick<PlatformImage, 'isEmpty' | 'toJPEG'>>;
  isDestroyed(): boolean;
  close(): void;
}

export interface SandboxView {
  readonly webContents: SandboxPage;
  setBounds(bounds: Rectangle): void;
}

/** Holds a view, and cuts off what the window's page has scrolled out of sight. */
export interface SandboxViewport<View> {
  addChildView(view: View): void;
  setBounds(bounds: Rectangle): void;
  setVisible(visible: boolean): void;
}
