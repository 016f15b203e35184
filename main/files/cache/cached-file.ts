/** A file whose bytes are on the back end. */
export interface FileSource {
  id: string;
  name: string;
  storedName?: string;
  mimeType?: string;
  size?: number;
  updatedAt?: string;
}

/** Its copy on this computer. */
export interface CachedFile {
  path: string;
  /** As it is called on disk. */
  name: string;
  mimeType?: string;
}

export function versionOf({ updatedAt, size }: FileSource): string {
  return `${updatedAt ?? ''}|${size ?? ''}`;
}
