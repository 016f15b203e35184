/** Pictures that were copied, not picked: they have no place on disk, so the page reads them itself. */
import { refusalText } from '../../../main/files/uploads/file-limits.ts';
import { dataAddress } from '../files/data-address.ts';

export const THUMB_PX = 168;

/** What systems call a picture that has no name. */
const NO_NAME = /^(?:image\.(?:png|jpe?g|gif|webp|tiff?|heic))?$/i;

export type PastedImage =
  { ok: false; said: string } | { ok: true; name: string; mime: string; bytes: Uint8Array; thumb?: string };

export async function readPastedImage(file: File, limit: number): Promise<PastedImage> {
  const name = pastedName(file);
  const refused = (reason: Parameters<typeof refusalText>[1]) =>
    ({ ok: false, said: refusalText(name, reason, limit) }) as const;
  if (!file.type.startsWith('image/')) return refused('unreadable');
  if (file.size === 0) return refused('empty');
  if (file.size > limit) return refused('too_large');
  // A picture that can't be drawn is attached all the same.
  const thumb = await thumbOf(file).catch(() => undefined);
  const bytes = new Uint8Array(await file.arrayBuffer());
  return { ok: true, name, mime: file.type, bytes, ...(thumb && { thumb }) };
}

export function pastedName({ name, type }: Pick<File, 'name' | 'type'>): string {
  if (!NO_NAME.test(name)) return name;
  const [, kind = ''] = type.split('/');
  return `Pasted image.${kind.replace('jpeg', 'jpg').replace(/[^a-z\d]/gi, '') || 'png'}`;
}

async function thumbOf(file: File): Promise<string | undefined> {
  if (!('createImageBitmap' in globalThis)) return undefined;
  const picture = await createImageBitmap(file);
  const { width, height } = thumbSize(picture);
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')?.drawImage(picture, 0, 0, width, height);
  picture.close();
  return dataAddress(await canvas.convertToBlob({ type: 'image/png' }));
}

export function thumbSize({ width, height }: { width: number; height: number }) {
  const scale = Math.min(1, THUMB_PX / Math.max(width, height));
  const scaled = (length: number) => Math.max(1, Math.round(length * scale));
  return { width: scaled(width), height: scaled(height) };
}
