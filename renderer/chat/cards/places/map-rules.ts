/** When a map is asked for, and where on it a point lies. */
import { within } from '../../../../main/base/values/within.ts';
import type { PlaceMapImage, PlaceMapRequest } from '../../../../main/chat/places.ts';
import type { Coordinate } from '../../../../main/library/transcript/place-search.ts';

export type MapLook = Pick<PlaceMapRequest, 'width' | 'theme'>;

const MAX_MAP_WIDTH = 640;
const TILE = 256;
const MAX_LATITUDE = 85.05112878;

/** A picture shrinks well, and none is made wider than the widest: only then is the last one good enough. */
export function mapToAsk(asked: MapLook | undefined, look: MapLook): MapLook | undefined {
  if (look.width === 0) return asked;
  if (asked?.theme !== look.theme) return look;
  return look.width > asked.width && asked.width < MAX_MAP_WIDTH ? look : asked;
}

/** Where the marker stands, in per cent of a frame whose units are the world's pixels at the picture's zoom. */
export function markerPosition(
  point: Coordinate,
  image: Omit<PlaceMapImage, 'dataUrl'>,
  width: number,
  height: number,
): { left: number; top: number } {
  const at = world(point, image.zoom);
  const centre = world(image, image.zoom);
  return {
    left: ((width / 2 + at.x - centre.x) / width) * 100,
    top: ((height / 2 + at.y - centre.y) / height) * 100,
  };
}

/** Web Mercator. */
function world({ latitude, longitude }: Coordinate, zoom: number) {
  const scale = TILE * 2 ** zoom;
  const sine = Math.sin((within(-MAX_LATITUDE, latitude, MAX_LATITUDE) * Math.PI) / 180);
  return {
    x: ((longitude + 180) / 360) * scale,
    y: (0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI)) * scale,
  };
}
