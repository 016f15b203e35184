/** A path in a Mac's home folder, as people write it there. */
export function tildify(path: string): string {
  return path.replace(/^\/Users\/[^/]+\//, '~/');
}
