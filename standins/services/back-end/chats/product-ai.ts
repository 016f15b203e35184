/** What the product AI is asked outside its chats. Nobody thinks here, and the answers say so. */
import { listOf, recordOf, textOf } from '../../../../main/base/values/stored-values.ts';
import { Refusal } from '../../server/router.ts';
import { hearRecording } from '../../speech/dictation-relay.ts';
import { mintScribeSession } from '../../speech/scribe.ts';
import type { Routes } from '../call.ts';
import { drawMap } from './place-map.ts';

/**
 * Goes out as a header only; the drawing does not scale with it.
 */
const MAP_ZOOM = 15;

/**
 * Looked up by the exact language tag. A hit wins even when the reply was a question.
 */
const NEXT_MESSAGES = new Map([
  ['ja-JP', 'これを To Do にまとめて'],
  ['zh-TW', '把這些整理成待辦事項'],
]);

export const productAiRoutes = {
  'POST /agents/suggestions/next-message': ({ body }) => {
    const { language, reply } = recordOf(body);
    // Takes the plain or the full-width question mark at the very end, with blanks after it
    // allowed.
    const isQuestion = /[?？]\s*$/.test(textOf(reply) ?? '');
    const usual = isQuestion ? 'Yes, please' : 'Turn this into to-dos';
    return { suggestion: NEXT_MESSAGES.get(textOf(language) ?? '') ?? usual };
  },

  'POST /agents/dictation': async ({ request, query }) => {
    const pcm = new Uint8Array(await request.arrayBuffer());
    // An empty recording is answered with nothing and does not reach the relay.
    return pcm.length > 0 ? hearRecording(pcm, recordOf(query).cleanup) : undefined;
  },

  'POST /agents/live-transcribe/scribe-session': ({ account }) =>
    mintScribeSession(account.vocabulary.map(({ term }) => term)),

  'GET /agents/places/map': ({ account, query }) => {
    const event = account.events[query.sessionId]?.find(({ id }) => id === query.eventId);
    const search = recordOf(listOf(event?.customMetadata?.places)[Number(query.index)]);
    // The map is centred on the first place of the chosen search.
    const [place] = listOf(search.places).map(recordOf);
    // Thrown before drawing, since the headers below need a place to name.
    if (!place) throw new Refusal(404, 'MAP_UNAVAILABLE');
    const picture = drawMap({
      width: Number(query.width),
      isDark: query.theme === 'dark',
    });
    // The picture is the same wherever the place lies; the centre and zoom in the headers let the
    // page put its marks on it.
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
