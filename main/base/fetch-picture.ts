const PICTURE_TIMEOUT_MS = 10_000;

interface PictureLimits {
  fetch: typeof fetch;
  accepts: (mediaType: string) => boolean;
  maxBytes: number;
}

/** A picture of another host as a data address. None when it is empty, of another type, or too large to read on. */
export async function fetchPicture(
  address: string | URL,
  { fetch, accepts, maxBytes }: PictureLimits,
): Promise<string | undefined> {
  const { ok, headers, body } = await fetch(address, { signal: AbortSignal.timeout(PICTURE_TIMEOUT_MS) });
  const type = headers.get('content-type')?.split(';')[0]?.trim() ?? '';
  if (!ok || !accepts(type) || Number(headers.get('content-length')) > maxBytes) {
    await body?.cancel();
    return undefined;
  }
  const pieces: Uint8Array[] = [];
  let length = 0;
  for await (const piece of body ?? []) {
    length += piece.length;
    if (length > maxBytes) return undefined;
    pieces.push(piece);
  }
  return length > 0 ? `data:${type};base64,${Buffer.concat(pieces).toString('base64')}` : undefined;
}
