/** Pictures in the core. The formats are those that Electron knows on every system: PNG and JPEG. */
import { existsSync, readFileSync } from 'node:fs';
import jpeg from 'jpeg-js';
import { decodePng, encodePng, type Pixels } from '../../png.ts';
import type { Like } from './like.ts';

const NOTHING: Pixels = { width: 0, height: 0, data: new Uint8Array() };

export class NativeImage implements Like<Electron.NativeImage, NativeImage, 'resize'> {
  readonly #pixels: Pixels;
  #template = false;
  #address: string | undefined;

  constructor(pixels = NOTHING) {
    this.#pixels = pixels;
  }

  isEmpty = () => this.#pixels.width === 0;
  isTemplateImage = () => this.#template;
  getSize = () => ({ width: this.#pixels.width, height: this.#pixels.height });
  toPNG = () => (this.isEmpty() ? Buffer.alloc(0) : encodePng(this.#pixels));
  toBitmap = () => toBitmap(this.#pixels.data);

  toDataURL(): string {
    this.#address ??= `data:image/png;base64,${this.toPNG().toString('base64')}`;
    return this.#address;
  }

  toJPEG(quality: number): Buffer {
    return this.isEmpty() ? Buffer.alloc(0) : jpeg.encode(this.#pixels, quality).data;
  }

  setTemplateImage(template: boolean): void {
    this.#template = template;
  }

  /** Pictures for finer screens are left out: nothing here is drawn on one. */
  addRepresentation(): void {}

  resize({ width, height }: Electron.ResizeOptions): NativeImage {
    const { width: fromWidth, height: fromHeight } = this.#pixels;
    const toWidth = width ?? Math.round((fromWidth * (height ?? fromHeight)) / fromHeight);
    const toHeight = height ?? Math.round((fromHeight * toWidth) / fromWidth);
    return new NativeImage(scaled(this.#pixels, toWidth, toHeight));
  }
}

/** Each new pixel is the mean of those it covers. */
function scaled(
  { width: fromWidth, height: fromHeight, data: from }: Pixels,
  width: number,
  height: number,
): Pixels {
  const data = new Uint8Array(width * height * 4);
  const edge = (place: number, size: number, fromSize: number) => Math.floor((place * fromSize) / size);
  for (let y = 0; y < height; y += 1) {
    const [top, bottom] = [edge(y, height, fromHeight), edge(y + 1, height, fromHeight)];
    for (let x = 0; x < width; x += 1) {
      const [left, right] = [edge(x, width, fromWidth), edge(x + 1, width, fromWidth)];
      const sums = [0, 0, 0, 0];
      let covered = 0;
      for (let row = top; row < Math.max(bottom, top + 1); row += 1) {
        for (let column = left; column < Math.max(right, left + 1); column += 1) {
          for (const channel of sums.keys()) {
            sums[channel] = (sums[channel] ?? 0) + (from[(row * fromWidth + column) * 4 + channel] ?? 0);
          }
          covered += 1;
        }
      }
      data.set(
        sums.map((sum) => Math.round(sum / covered)),
        (y * width + x) * 4,
      );
    }
  }
  return { width, height, data };
}

/** A bitmap has blue first and red third, and its colours are scaled by their alpha. */
function toBitmap(data: Uint8Array): Buffer {
  return mapPixels(data, ([red, green, blue, alpha]) => {
    const scaled = [blue, green, red].map((colour) => Math.round((colour * alpha) / 255));
    return [...scaled, alpha];
  });
}

function fromBitmap(bitmap: Uint8Array): Buffer {
  return mapPixels(bitmap, ([blue, green, red, alpha]) => {
    const plain = [red, green, blue].map((colour) =>
      Math.min(255, Math.round((colour * 255) / (alpha || 255))),
    );
    return [...plain, alpha];
  });
}

type Pixel = [number, number, number, number];

function mapPixels(data: Uint8Array, change: (pixel: Pixel) => number[]): Buffer {
  const changed = Buffer.alloc(data.length);
  for (let at = 0; at < data.length; at += 4) {
    const [first = 0, second = 0, third = 0, alpha = 0] = data.subarray(at, at + 4);
    changed.set(change([first, second, third, alpha]), at);
  }
  return changed;
}

const ICON_SIGNATURE = Buffer.from([0, 0, 1, 0]);
const PNG_SIGNATURE = Buffer.from([0x89, 0x50, 0x4e, 0x47]);

/** An icon file holds one PNG for each size, the largest last. */
function createFromBuffer(bytes: Buffer): NativeImage {
  const start = bytes.subarray(0, 4).equals(ICON_SIGNATURE) ? bytes.lastIndexOf(PNG_SIGNATURE) : 0;
  return new NativeImage(decodePng(bytes.subarray(start)) ?? decodeJpeg(bytes));
}

/** Without its EXIF, which Electron drops as well. */
function decodeJpeg(bytes: Buffer): Pixels | undefined {
  try {
    const { width, height, data } = jpeg.decode(bytes);
    return { width, height, data };
  } catch {
    return undefined;
  }
}

function createFromPath(path: string): NativeImage {
  return existsSync(path) ? createFromBuffer(readFileSync(path)) : new NativeImage();
}

export const nativeImage = {
  createFromBuffer,
  createFromPath,
  createFromDataURL: (address: string) =>
    createFromBuffer(Buffer.from(address.slice(address.indexOf(',') + 1), 'base64')),
  createFromBitmap: (bitmap: Buffer, { width, height }: Electron.CreateFromBitmapOptions) =>
    new NativeImage({ width, height, data: fromBitmap(bitmap) }),
  /**
   * The system's thumbnailer, which here knows pictures only. As on a Mac, what it draws is stretched to the size that it is
   * asked for, and only a PNG of it has the picture's own proportions.
   */
  async createThumbnailFromPath(path: string, size: Electron.Size): Promise<NativeImage> {
    const picture = createFromPath(path);
    if (picture.isEmpty()) throw new Error(`There is no thumbnail of ${path}`);
    const { width, height } = picture.getSize();
    const scale = Math.min(1, size.width / width, size.height / height);
    const side = (length: number) => Math.max(1, Math.round(length * scale));
    const own = picture.resize({ width: side(width), height: side(height) });
    return Object.assign(own.resize(size), { toPNG: own.toPNG });
  },
};
