/** Which square of a picture the user has chosen. */
import { within } from '../../../main/base/values/within.ts';

export interface Size {
  width: number;
  height: number;
}

export interface Crop {
  /** From the whole picture up to a third of it. */
  zoom: number;
  /** The middle of the square, in parts of the picture. It may lie where the square itself can't go. */
  x: number;
  y: number;
}

export interface Square {
  x: number;
  y: number;
  size: number;
}

/** How large the frame is on screen. */
export const FRAME = 240;
export const MAX_ZOOM = 3;
export const WHOLE: Crop = { zoom: 1, x: 0.5, y: 0.5 };

const sideOf = ({ width, height }: Size, zoom: number) => Math.min(width, height) / zoom;

export function cropSquare(picture: Size, { zoom, x, y }: Crop): Square {
  const size = sideOf(picture, zoom);
  return {
    x: within(0, x * picture.width - size / 2, picture.width - size),
    y: within(0, y * picture.height - size / 2, picture.height - size),
    size,
  };
}

/** The picture follows the pointer, so the square goes the other way. */
export function dragged(picture: Size, start: Crop, by: { x: number; y: number }): Crop {
  const scale = sideOf(picture, start.zoom) / FRAME;
  return {
    ...start,
    x: within(0, start.x - (by.x * scale) / picture.width, 1),
    y: within(0, start.y - (by.y * scale) / picture.height, 1),
  };
}
