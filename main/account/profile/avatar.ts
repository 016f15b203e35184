const MAX_AVATAR_BYTES = 256 * 1024;
const AVATAR_TIMEOUT_MS = 10_000;
const AVATAR_TYPES = ['image/png', 'image/jpeg', 'image/webp', 'image/gif'];

/** A profile picture as a data address, or nothing when it isn't one that every window can hold. */
export async function loadAvatar(
  address: string,
  fetch: typeof globalThis.fetch,
): Promise<string | undefined> {
  if (!URL.canParse(address)) return undefined;
  const url = new URL(address);
  if (url.protocol !== 'https:') return undefined;
  url.searchParams.set('width', '128');

  const answer = await fetch(url, { signal: AbortSignal.timeout(AVATAR_TIMEOUT_MS) });
  const type = answer.headers.get('content-type')?.split(';')[0]?.trim() ?? '';
  if (!answer.ok || !AVATAR_TYPES.includes(type)) {
    await answer.body?.cancel();
    return undefined;
  }
  const picture = await readUpTo(MAX_AVATAR_BYTES, answer);
  return picture && `data:${type};base64,${picture.toString('base64')}`;
}

/** The whole body, unless it is empty or larger than the limit: then the rest of it is never read. */
async function readUpTo(limit: number, { body }: Response): Promise<Buffer | undefined> {
  const pieces: Uint8Array[] = [];
  let length = 0;
  for await (const piece of body ?? []) {
    length += piece.length;
    if (length > limit) return undefined;
    pieces.push(piece);
  }
  return length > 0 ? Buffer.concat(pieces) : undefined;
}
