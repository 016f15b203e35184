/** How far a picture is enlarged, and what of it is seen. Points are counted from the centre of the stage. */
import { within } from '../../../main/base/values/within.ts';

export interface Size {
  width: number;
  height: number;
}

interface Point {
  x: number;
  y: number;
}

/** `scale` is against the picture's own size; `x` and `y` are where its centre lies. */
export interface View extends Point {
  scale: number;
}

const MAX_SCALE = 8;
const MIN_FIT_RATIO = 0.25;
const CLOSE_TO_FIT = 0.001;
const CENTRE: Point = { x: 0, y: 0 };

/** A small picture isn't enlarged. */
export function fitScale(stage: Size, { width, height }: Size): number {
  if (width === 0 || height === 0) return 1;
  return Math.min(1, stage.width / width, stage.height / height);
}

export function fitView(stage: Size, image: Size): View {
  return { ...CENTRE, scale: fitScale(stage, image) };
}

/** What is under the anchor stays there, as far as the picture reaches. */
export function zoomAt(view: View, by: number, stage: Size, image: Size, anchor: Point = CENTRE): View {
  const scale = within(MIN_FIT_RATIO * fitScale(stage, image), view.scale * by, MAX_SCALE);
  const ratio = scale / view.scale;
  const x = anchor.x - (anchor.x - view.x) * ratio;
  const y = anchor.y - (anchor.y - view.y) * ratio;
  return clampView({ scale, x, y }, stage, image);
}

/** The edge of a large picture goes no further than that of the stage. */
export function clampView({ scale, x, y }: View, stage: Size, image: Size): View {
  const reach = (length: number, room: number) => Math.max(0, (length * scale - room) / 2);
  const sideways = reach(image.width, stage.width);
  const upwards = reach(image.height, stage.height);
  return { scale, x: within(-sideways, x, sideways), y: within(-upwards, y, upwards) };
}

export function actualSize(stage: Size, image: Size, anchor?: Point): View {
  const fit = fitView(stage, image);
  return zoomAt(fit, 1 / fit.scale, stage, image, anchor);
}

export function isFit({ scale }: View, stage: Size, image: Size): boolean {
  return Math.abs(scale - fitScale(stage, image)) < CLOSE_TO_FIT;
}
