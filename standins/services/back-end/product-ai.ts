/** What the product AI is asked outside its chats. Nobody listens or thinks here, and the answers say so. */
import { randomBytes, randomUUID } from 'node:crypto';
import { listOf, recordOf, textOf } from '../../../main/base/values/stored-values.ts';
import { Refusal } from '../server/router.ts';
import type { Routes } from './call.ts';
import { drawMap } from './place-map.ts';

/** Where live speech is sent; the answer to a connection names it. */
const SPEECH_SERVICE = 'wss://speech.noriva.example';

/**
 * Turns the size of a sound into its length: 80,000 bytes make 2.5, which is rounded to 3 seconds.
 */
const BYTES_PER_SECOND = 32_000;
const MAP_ZOOM = 15;

/**
 * Looked up by the exact language tag, so a plain "ja" gets the English words.
 */
const NEXT_MESSAGES = new Map([
  ['ja-JP', 'これを To Do にまとめて'],
  ['zh-TW', '把這些整理成待辦事項'],
]);

export const productAiRoutes = {
  'POST /agents/suggestions/next-message': ({ body }) => {
    const { language, reply } = recordOf(body);
    const isQuestion = /[?？]\s*$/.test(textOf(reply) ?? '');
    const usual = isQuestion ? 'Yes, please' : 'Turn this into to-dos';
    // A language with words of its own gets them whether or not the reply was a question.
    return { suggestion: NEXT_MESSAGES.get(textOf(language) ?? '') ?? usual };
  },

  'POST /agents/dictation': async ({ request, query }) => {
    const { byteLength } = await request.arrayBuffer();
    if (byteLength === 0) return undefined;
    // Even the shortest sound counts as a second: 100 bytes would round to 0.
    const seconds = Math.max(1, Math.round(byteLength / BYTES_PER_SECOND));
    const raw = `um this is ${seconds} seconds of speech that nobody has listened to`;
    const text = `This is ${seconds} seconds of speech that nobody has listened to.`;
    // Only "none" gives the raw words back as the text; another value is echoed in the answer but
    // changes nothing in it.
    const cleanup = recordOf(query).cleanup ?? 'light';
    return {
      raw,
      text: cleanup === 'none' ? raw : text,
      cleanup,
      timings: { commitToFinalMs: 180, cleanupMs: 90 },
    };
  },

  'POST /agents/live-transcribe/scribe-session': ({ account }) => ({
    connectionId: randomUUID(),
    url: `${SPEECH_SERVICE}/v1/speech-to-text/realtime`,
    token: randomBytes(24).toString('base64url'),
    keytermLibrary: account.vocabulary.map(({ term }) => term),
    spellings: {},
  }),

  'GET /agents/places/map': ({ account, query }) => {
    const event = account.events[query.sessionId]?.find(({ id }) => id === query.eventId);
    // One event can hold several searches for places, and the index picks one of them.
    const search = recordOf(listOf(event?.customMetadata?.places)[Number(query.index)]);
    const places = listOf(search.places).map(recordOf);
    const [place] = places;
    // The map is centred on the first place, so a search without places has no map.
    if (!place) throw new Refusal(404, 'MAP_UNAVAILABLE');
    // The drawing learns how many places there are, not where they lie. The centre and the zoom go
    // out as headers beside it.
    const picture = drawMap({
      width: Number(query.width),
      isDark: query.theme === 'dark',
      pins: places.length,
    });
    return new Response(new Uint8Array(picture), {
      headers: {
        'content-type': 'image/png',
        'x-map-center': `${place.latitude},${place.longitude}`,
        'x-map-zoom': String(MAP_ZOOM),
        'cache-control': 'max-age=3600',
      },
    });
  },
} satisfies Partial<Routes>;
