/**
 * The tray's picture on Windows. The taskbar doesn't colour it, so it is drawn white or black here, and handed over
 * as an icon file with the sizes that the taskbar takes at each display scale.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type NativeImage, nativeImage } from 'electron';
import { icoFromPngs } from './icon-file.ts';
import { devBadge, tintTemplate } from './tinted-template.ts';
import { TRAY_ICONS, type TrayVariant } from './tray-pictures.ts';

export const WINDOWS_TRAY_SIZES = [16, 20, 24, 28, 32];

export interface WindowsIconOptions {
  variant: TrayVariant;
  /** Whether the taskbar is dark. */
  dark: boolean;
  isDev: boolean;
  /** Where the icon files lie. */
  folder: string;
}

export function drawWindowsIcon({ variant, dark, isDev, folder }: WindowsIconOptions): NativeImage {
  const template = nativeImage.createFromDataURL(TRAY_ICONS[variant].fine);
  const size = template.getSize();
  const bitmap = tintTemplate(template.toBitmap(), dark);
  const drawn = nativeImage.createFromBitmap(isDev ? devBadge(bitmap, size.width, dark) : bitmap, size);
  const images = WINDOWS_TRAY_SIZES.map((edge) => ({
    size: edge,
    png: drawn.resize({ width: edge, height: edge, quality: 'best' }).toPNG(),
  }));

  const file = join(folder, `${variant}-${dark ? 'dark' : 'light'}${isDev ? '-dev' : ''}.ico`);
  try {
    mkdirSync(folder, { recursive: true });
    writeFileSync(file, icoFromPngs(images));
    return nativeImage.createFromPath(file);
  } catch (failure) {
    // A full disk costs the fine edges, not the way into the application.
    console.error('[tray] cannot write the icon file:', failure);
    return drawn;
  }
}
