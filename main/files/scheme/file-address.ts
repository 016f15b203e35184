/** Addresses of the application's own scheme: `noriva-file://<host>/<id>/<path>`. */
export const FILE_SCHEME = 'noriva-file';

export interface FileAddress {
  id: string;
  /** Decoded, and therefore anything at all: whoever reads a file by it checks it first. */
  path: string;
}

/** The path keeps its slashes, so that what a file refers to resolves to the files beside it. */
export function cacheAddress(id: string, path: string): string {
  return `${FILE_SCHEME}://cache/${id}/${encodePath(path)}`;
}

export function encodePath(path: string): string {
  return path.split('/').map(encodeURIComponent).join('/');
}

export function readAddress(url: string): FileAddress | undefined {
  try {
    const [id, ...segments] = new URL(url).pathname.slice(1).split('/');
    return id ? { id, path: segments.map(decodeURIComponent).join('/') } : undefined;
  } catch {
    return undefined;
  }
}
