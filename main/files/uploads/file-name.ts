import { basename } from 'node:path';

/**
 * A file's name as people type it: a Mac hands it over with its accents apart, and what looks the same would never be
 * found.
 */
export function fileNameOf(path: string): string {
  return basename(path).normalize();
}
