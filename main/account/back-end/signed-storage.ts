/**
 * The bytes of files travel to and from addresses that the back end hands out. Whoever has such an address may
 * use it, so none of these requests carries the account's token.
 */
import type { Schedule, Scheduled } from '../../base/schedule.ts';
import { QuarroApiError } from './quarro-api-error.ts';
import { REQUEST_TIMEOUT_MS, timeLimit } from './requests.ts';

/** A large file may take hours, but a transfer that stands still would hold up everything behind it. */
const STALL_MS = 60_000;
const PIECE_BYTES = 64 * 1024;

interface SignedStorageDeps {
  fetch: typeof fetch;
  schedule: Schedule;
}

export function createSignedStorage({ fetch, schedule }: SignedStorageDeps) {
  return {
    async uploadObject(url: string, body: Blob, mimeType: string): Promise<void> {
      const stall = createStallWatch(schedule);
      async function* moving() {
        for await (const chunk of body.stream()) {
          // A file in memory comes as one chunk, however large.
          for (let from = 0; from < chunk.length; from += PIECE_BYTES) {
            stall.wait();
            yield chunk.subarray(from, from + PIECE_BYTES);
          }
        }
      }
      const upload = {
        method: 'PUT',
        headers: { 'Content-Type': mimeType, 'Content-Length': String(body.size) },
        body: streamOf(moving()),
        duplex: 'half' as const,
        // Otherwise the client keeps a copy of all that it has sent, for a redirect that it could not follow anyway.
        redirect: 'error' as const,
        window: null,
        signal: stall.signal,
      };
      stall.wait();
      try {
        const response = await fetch(url, upload);
        if (!response.ok) throw new QuarroApiError(response.status);
      } finally {
        stall.rest();
      }
    },

    async downloadStream(url: string): Promise<ReadableStream<Uint8Array>> {
      const stall = createStallWatch(schedule);
      stall.wait();
      try {
        const { ok, status, body } = await fetch(url, { signal: stall.signal });
        if (!ok || !body) throw new QuarroApiError(status);
        return streamOf(arriving(body, stall), stall.giveUp);
      } finally {
        stall.rest();
      }
    },

    /** The text of the first bytes. A character that the limit cuts in two becomes a replacement character. */
    async downloadText(url: string, maxBytes: number): Promise<string> {
      const { ok, status, body } = await fetch(url, {
        headers: { Range: `bytes=0-${maxBytes - 1}` },
        signal: timeLimit(REQUEST_TIMEOUT_MS, schedule),
      });
      if (!ok) throw new QuarroApiError(status);
      return new TextDecoder().decode(await firstBytes(body, maxBytes));
    },
  };
}

/** Takes each chunk only when somebody asks for it. */
function streamOf(
  chunks: AsyncGenerator<Uint8Array<ArrayBuffer>>,
  cancelled?: () => void,
): ReadableStream<Uint8Array<ArrayBuffer>> {
  return new ReadableStream(
    {
      async pull(controller) {
        const { done, value } = await chunks.next();
        if (done) controller.close();
        else controller.enqueue(value);
      },
      async cancel() {
        // A generator that hasn't begun, or that waits for a chunk, doesn't hear of its end.
        cancelled?.();
        await chunks.return(undefined).catch(() => undefined);
      },
    },
    { highWaterMark: 0 },
  );
}

/** Only the waiting for the other side counts: the reader may take its time with what has come. */
async function* arriving(body: ReadableStream<Uint8Array<ArrayBuffer>>, stall: StallWatch) {
  stall.wait();
  try {
    for await (const chunk of body) {
      stall.rest();
      yield chunk;
      stall.wait();
    }
  } finally {
    stall.rest();
  }
}

/** Servers may ignore the range and send everything. */
async function firstBytes(body: ReadableStream<Uint8Array> | null, limit: number): Promise<Buffer> {
  const chunks: Uint8Array[] = [];
  let size = 0;
  for await (const chunk of body ?? []) {
    chunks.push(chunk);
    size += chunk.length;
    if (size >= limit) break;
  }
  return Buffer.concat(chunks).subarray(0, limit);
}

interface StallWatch {
  signal: AbortSignal;
  wait: () => void;
  rest: () => void;
  /** Ends the transfer and its connection. */
  giveUp: () => void;
}

function createStallWatch(schedule: Schedule): StallWatch {
  const controller = new AbortController();
  let timer: Scheduled | undefined;
  return {
    signal: controller.signal,
    wait() {
      timer?.cancel();
      timer = schedule(() => controller.abort(stalled()), STALL_MS);
    },
    rest: () => timer?.cancel(),
    giveUp: () => controller.abort(),
  };
}

/** What the HTTP client says of a connection that broke. */
function stalled(): TypeError {
  return new TypeError('terminated', { cause: new Error('No byte moved for a minute.') });
}
