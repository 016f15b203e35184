import { EventEmitter } from 'node:events';
import type { Banner, BannerCopy } from './banner-poster.ts';

export class ShownBanner extends EventEmitter implements Banner {
  readonly copy: BannerCopy;
  readonly #screen: Screen;

  constructor(copy: BannerCopy, screen: Screen) {
    super();
    this.copy = copy;
    this.#screen = screen;
  }

  show(): void {
    if (this.#screen.refuses) {
      this.emit('failed');
      return;
    }
    this.#screen.banners.push(this);
    this.emit('show');
  }

  close(): void {
    this.#leave();
    this.emit('close');
  }

  click(): void {
    this.#leave();
    this.emit('click');
  }

  #leave(): void {
    this.#screen.banners = this.#screen.banners.filter((each) => each !== this);
  }
}

/** What a system shows of an application's notifications. */
export class Screen {
  banners: ShownBanner[] = [];
  refuses = false;

  make = (copy: BannerCopy) => new ShownBanner(copy, this);
  texts = () => this.banners.map(({ copy }) => `${copy.title}: ${copy.body}`);
}
