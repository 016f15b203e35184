import { fetchPicture } from '../../base/fetch-picture.ts';

const MAX_AVATAR_BYTES = 256 * 1024;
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
  return fetchPicture(url, {
    fetch,
    accepts: (type) => AVATAR_TYPES.includes(type),
    maxBytes: MAX_AVATAR_BYTES,
  });
}
