/** Small pictures of the images that this computer sent lately, so that a message shows them without a download. */
const LOCAL_THUMBS = 100;

export interface LocalThumbnails {
  get: (attachmentId: string) => string | undefined;
  /** Makes one of this file, unless the attachment has one under an earlier id. Never fails. */
  make: (attachment: { id: string; mime: string }, path: string, earlierId?: string) => Promise<void>;
}

export type Thumbnail = (source: { path: string }) => Promise<string | undefined>;

export function createLocalThumbnails(thumbnail: Thumbnail): LocalThumbnails {
  const thumbs = new Map<string, string>();

  return {
    get: (attachmentId) => thumbs.get(attachmentId),
    async make({ id, mime }, path, earlierId = id) {
      if (!mime.startsWith('image/')) return;
      const picture = thumbs.get(earlierId) ?? (await thumbnail({ path }).catch(() => undefined));
      if (!picture) return;
      thumbs.set(id, picture);
      for (const oldest of thumbs.keys()) if (thumbs.size > LOCAL_THUMBS) thumbs.delete(oldest);
    },
  };
}
