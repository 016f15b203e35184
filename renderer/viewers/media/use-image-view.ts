import { useState } from 'react';
import { actualSize, clampView, fitView, isFit, type Size, type View, zoomAt } from './image-view.ts';

export const ZOOM_STEP = 1.25;

export type Point = { x: number; y: number };

/** Where a picture stands. While it fits, it follows its stage; whoever zooms or moves it keeps what they see. */
export function useImageView(stage: Size, image: Size | undefined) {
  // None while the picture fits.
  const [moved, setMoved] = useState<View>();
  if (!image || stage.width === 0) return undefined;

  const view = moved ?? fitView(stage, image);
  return {
    view,
    fits: isFit(view, stage, image),
    zoom: (by: number, anchor?: Point) => setMoved(zoomAt(view, by, stage, image, anchor)),
    fit: () => setMoved(undefined),
    showActualSize: (anchor: Point) => setMoved(actualSize(stage, image, anchor)),
    move: (from: View, by: Point) =>
      setMoved(clampView({ ...from, x: from.x + by.x, y: from.y + by.y }, stage, image)),
  };
}

export type ImageControls = NonNullable<ReturnType<typeof useImageView>>;
