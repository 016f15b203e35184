/** What the product's AI is asked outside its chats: maps, a next message, dictation, live transcription. */
import type { Schedule } from '../../base/schedule.ts';
import { mapOf, recordOf, textOf, textsOf } from '../../base/values/stored-values.ts';
import type { PlaceMapRequest } from '../../chat/places.ts';
import { type Call, get, given, post, whole } from './operation.ts';
import { QuarroApiError } from './quarro-api-error.ts';
import type { Requests } from './requests.ts';

const SUGGESTION_TIMEOUT_MS = 4_000;
const LEAST_HEARING_MS = 20_000;
const HEARD_BYTES_PER_MS = 320;

export interface ScribeSession {
  connectionId: string;
  url: string;
  token: string;
  keytermLibrary: string[];
  spellings: Record<string, string>;
}

export interface PlaceMap {
  png: Uint8Array;
  center: string;
  zoom: string;
  cacheControl?: string;
}

export const speech = {
  /** Transcribes a recording of 16 kHz, 16-bit speech in one piece. */
  hearDictation: post(
    '/agents/dictation',
    (query: Record<string, string>, pcm: Uint8Array, signal?: AbortSignal) => ({
      query,
      file: { bytes: pcm, type: 'application/octet-stream' },
      signal,
      deadlineMs: hearingTimeoutMs(pcm.length),
    }),
    whole<unknown>,
  ),
  mintScribeSession: post(
    '/agents/live-transcribe/scribe-session',
    (body: object) => ({ body }),
    (answer: unknown): ScribeSession => {
      const { connectionId, url, token, keytermLibrary, spellings } = recordOf(answer);
      if (typeof connectionId !== 'string' || typeof url !== 'string' || typeof token !== 'string') {
        throw new Error('Invalid Scribe session');
      }
      return {
        connectionId,
        url,
        token,
        keytermLibrary: textsOf(keytermLibrary),
        spellings: mapOf(spellings, textOf) ?? {},
      };
    },
  ),
};

/** Longer speech takes longer to send and to hear. */
export function hearingTimeoutMs(bytes: number): number {
  return LEAST_HEARING_MS + Math.round(bytes / HEARD_BYTES_PER_MS);
}

export const suggestion = {
  requestSuggestion: post(
    '/agents/suggestions/next-message',
    (input: object) => ({ body: input, deadlineMs: SUGGESTION_TIMEOUT_MS }),
    (answer: { suggestion?: unknown }) =>
      typeof answer.suggestion === 'string' ? answer.suggestion.trim() || null : null,
    () => null,
  ),
};

/** A suggestion is worth having only at once: a late one, or none, is nothing. */
export function suggestNextMessage(call: Call, schedule: Schedule, input: object): Promise<string | null> {
  const late = new Promise<null>((resolve) => {
    schedule(() => resolve(null), SUGGESTION_TIMEOUT_MS);
  });
  return Promise.race([call(suggestion.requestSuggestion, input), late]);
}

/** With the language in which the map names its places. */
type PlaceMapQuery = PlaceMapRequest & { language: string };

export const placeMap = {
  /** Answered with a picture. Where it lies is told in headers. */
  drawPlaceMap: get(
    '/agents/places/map',
    ({ index, width, ...rest }: PlaceMapQuery) => ({
      query: { index: String(index), width: String(width), ...rest },
      accept: 'image/png',
    }),
    whole<unknown>,
  ),
};

export async function getPlaceMap({ respond }: Requests, place: PlaceMapQuery): Promise<PlaceMap> {
  const { method, path, request } = placeMap.drawPlaceMap;
  const response = await respond(method, path, request(place));
  const center = response.headers.get('X-Map-Center');
  const zoom = response.headers.get('X-Map-Zoom');
  if (!center || !zoom) throw new QuarroApiError(502, 'MAP_UNAVAILABLE');
  return {
    png: new Uint8Array(await response.arrayBuffer()),
    center,
    zoom,
    ...given({ cacheControl: response.headers.get('Cache-Control') }),
  };
}
