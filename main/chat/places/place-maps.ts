/** The small maps of place cards. The back end draws them; the last few are kept, so that scrolling asks for none. */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import type { PlaceMap } from '../../account/back-end/product-ai.ts';
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import type { Now } from '../../base/schedule.ts';
import type { PlaceMapImage, PlaceMapRequest } from '../places.ts';

const MAX_ENTRIES = 24;
const FAILURE_TTL_MS = 60_000;
/** A window that is being resized asks for many widths, which one picture serves. */
const WIDTH_STEP = 40;

export interface PlaceMapsDeps {
  api: Pick<QuarroApi, 'getPlaceMap'>;
  language: () => string;
  now: Now;
}

export interface PlaceMaps {
  /** Nothing when no map can be shown. */
  get: (request: PlaceMapRequest) => Promise<PlaceMapImage | null>;
  clear: () => void;
}

export function createPlaceMaps({ api, language, now }: PlaceMapsDeps): PlaceMaps {
  /** From the least to the most recently used. */
  const cache = new Map<string, { image: PlaceMapImage | null; expiresAt: number }>();
  const loads = new Map<string, Promise<PlaceMapImage | null>>();
  let generation = 0;

  async function load(key: string, request: PlaceMapRequest): Promise<PlaceMapImage | null> {
    const begun = generation;
    const { image, keepMs } = await fetchMap(request);
    if (generation !== begun) return image;
    loads.delete(key);
    if (keepMs > 0) remember(key, image, now() + keepMs);
    return image;
  }

  async function fetchMap(request: PlaceMapRequest) {
    try {
      const map = await api.getPlaceMap({ ...request, language: language() });
      return {
        image: imageOf(map),
        keepMs: Number(map.cacheControl?.match(/max-age=(\d+)/)?.[1] ?? 0) * 1000,
      };
    } catch (failure) {
      console.warn('[places] map unavailable:', describeError(failure));
      return { image: null, keepMs: FAILURE_TTL_MS };
    }
  }

  function remember(key: string, image: PlaceMapImage | null, expiresAt: number): void {
    cache.delete(key);
    cache.set(key, { image, expiresAt });
    for (const oldest of [...cache.keys()].slice(0, -MAX_ENTRIES)) cache.delete(oldest);
  }

  return {
    async get(request) {
      const { sessionId, eventId, index, width, theme } = request;
      const key = [sessionId, eventId, index, Math.ceil(width / WIDTH_STEP), theme, language()].join(':');
      const held = cache.get(key);
      if (held && held.expiresAt > now()) {
        remember(key, held.image, held.expiresAt);
        return held.image;
      }
      const loading = loads.get(key) ?? load(key, request);
      loads.set(key, loading);
      return loading;
    },
    clear() {
      generation += 1;
      cache.clear();
      loads.clear();
    },
  };
}

function imageOf({ png, center, zoom: level }: PlaceMap): PlaceMapImage {
  const [latitude = Number.NaN, longitude = Number.NaN] = center
    .split(',')
    .map((part) => Number(part.trim() || Number.NaN));
  const zoom = Number(level);
  if (![latitude, longitude, zoom].every(Number.isFinite)) throw new Error('Bad map frame');
  return {
    dataUrl: `data:image/png;base64,${Buffer.from(png).toString('base64')}`,
    latitude,
    longitude,
    zoom,
  };
}
