/** The small pictures in lists of files. Scrolling through a list downloads pictures, but never a document. */
import { fileKind, hasThumbnail, typeName } from '../../conversation/files/file-kinds.ts';
import { type FileSource, versionOf } from '../cache/cached-file.ts';
import type { FileCache } from '../cache/file-cache.ts';

const THUMBNAIL_SIZE = 64;
const THUMBNAIL_FETCH_LIMIT = 25 * 1024 * 1024;
const THUMBNAIL_PARALLEL = 3;
const THUMBNAIL_FETCHES = 4;
const THUMBNAIL_MEMORY = 300;

export interface FileThumbnailsDeps {
  library: { getFileInfo: (fileId: string) => Promise<FileSource> };
  cache: Pick<FileCache, 'peek' | 'ensure'>;
  thumbnail: (path: string, size: number) => Promise<string | undefined>;
}

export function createFileThumbnails({ library, cache, thumbnail }: FileThumbnailsDeps) {
  const memo = new Map<string, string | null>();
  const draw = atMost(THUMBNAIL_PARALLEL, (waiting) => waiting.shift());
  // Whoever scrolls has gone past those that were asked for first.
  const fetchCopy = atMost(THUMBNAIL_FETCHES, (waiting) => waiting.pop());

  return async function thumbnailOf(fileId: string): Promise<string | null> {
    const file = await library.getFileInfo(fileId);
    const name = typeName(file);
    if (!hasThumbnail(name, file.mimeType)) return null;
    const key = `${file.id}|${versionOf(file)}`;
    const known = memo.get(key);
    if (known !== undefined) return known;

    const isWorthFetching =
      fileKind(name, file.mimeType) === 'image' && (file.size ?? 0) <= THUMBNAIL_FETCH_LIMIT;
    const copy =
      (await cache.peek(file)) ?? (isWorthFetching ? await fetchCopy(() => cache.ensure(file)) : undefined);
    // Not remembered: the file may be opened later, and has a copy then.
    if (!copy) return null;
    const picture = (await draw(() => thumbnail(copy.path, THUMBNAIL_SIZE).catch(() => undefined))) ?? null;
    if (memo.size >= THUMBNAIL_MEMORY) memo.clear();
    memo.set(key, picture);
    return picture;
  };
}

/** Runs so many pieces of work at a time; `next` takes whose turn it is from those that wait. */
function atMost(most: number, next: (waiting: (() => void)[]) => (() => void) | undefined) {
  const waiting: (() => void)[] = [];
  let running = 0;
  return async <Result>(work: () => Promise<Result>): Promise<Result> => {
    if (running < most) running += 1;
    else await new Promise<void>((resolve) => waiting.push(resolve));
    try {
      return await work();
    } finally {
      // The place goes straight to the next in line, so that no newcomer slips in between.
      const begin = next(waiting);
      if (begin) begin();
      else running -= 1;
    }
  };
}
