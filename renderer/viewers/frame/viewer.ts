/**
 * What every viewer of parsed files is given, and how it gets at the file: one bounded read of the local copy. What it
 * made of a version is remembered, so a file that is opened again shows at once.
 */
import { useEffect, useRef } from 'react';
import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import type { CachedRead } from '../../kit/data/cached-read.ts';
import { LastingFailure } from '../../kit/data/failure-text.ts';
import { useAsync } from '../../kit/data/use-cached.ts';
import { t } from '../../kit/translator.ts';
import { textOf } from './text-of.ts';

/** A file of the library, or one that an agent made. */
export type ViewedFile = Omit<LibraryFile, 'sessionTitle' | 'tags'>;

export interface ViewerProps {
  file: ViewedFile;
  /** Where the local copy is read; not yet known while it is being made. */
  url?: string;
  /** Names the copy that `url` leads to: another one is read anew. */
  copy?: string;
  /** Why no copy could be made. */
  failed?: string;
  /** Has a copy made again. */
  onRetry: () => void;
}

/** The copy couldn't be read, and may be readable a moment later. Its message is what the user reads. */
export class FileReadError extends Error {}

const RANGE_NOT_SATISFIABLE = 416;

export interface FileBytes {
  bytes: Uint8Array<ArrayBuffer>;
  /** The file goes on after them. */
  truncated: boolean;
}

/** One byte more than the limit is asked for, so that a longer file shows itself. */
export async function readFileBytes(url: string, limit?: number): Promise<FileBytes> {
  const answer = await fetch(url, limit === undefined ? {} : { headers: { Range: `bytes=0-${limit}` } });
  // Only an empty file has no first byte.
  if (answer.status === RANGE_NOT_SATISFIABLE) return { bytes: new Uint8Array(), truncated: false };
  if (!answer.ok) throw new FileReadError(t('files.not-read'));
  const bytes = new Uint8Array(await answer.arrayBuffer());
  const truncated = limit !== undefined && bytes.length > limit;
  return { bytes: truncated ? bytes.subarray(0, limit) : bytes, truncated };
}

export async function readFileText(
  url: string,
  limit?: number,
): Promise<{ text: string; truncated: boolean }> {
  const { bytes, truncated } = await readFileBytes(url, limit);
  return { text: textOf(bytes), truncated };
}

/** Says of whatever goes wrong while a file is opened what the user should read. */
export async function opening<Content>(content: Promise<Content>, failure: string): Promise<Content> {
  try {
    return await content;
  } catch (error) {
    if (error instanceof FileReadError) throw error;
    throw new LastingFailure(failure, { cause: error });
  }
}

export interface ViewerContentState<Content> {
  loaded: CachedRead<Content>;
  /** No newer copy could be made. */
  failed?: string;
  onRetry: () => void;
}

/** `viewer` names the reader in the memory of the window. Draw the answer with `ViewerContent`. */
export function useViewerContent<Content>(
  viewer: string,
  { file, url, copy, failed, onRetry }: ViewerProps,
  read: (url: string) => Promise<Content>,
): ViewerContentState<Content> {
  const { id, updatedAt = '', size = '' } = file;
  const key = [viewer, id, updatedAt, size].join(':');
  const loaded = useAsync(() => (url === undefined ? unanswered() : read(url)), key);

  const current = url && (copy ?? url);
  const seen = useRef(current);
  const { refresh } = loaded;
  useEffect(() => {
    if (current === undefined || current === seen.current) return;
    seen.current = current;
    refresh();
  }, [current, refresh]);

  return { loaded, failed, onRetry };
}

/** Until there is a copy, the viewer waits. The copy brings a read of its own. */
function unanswered(): Promise<never> {
  return new Promise(() => {});
}
