/** As pastes and drops carry them. */
interface Carried {
  files: Iterable<File>;
  getData: (type: string) => string;
}

/**
 * The files that a paste or a drop attaches; none where it goes on as text. Documents and web pages bring a picture
 * of the copied words along, which nobody meant to attach: it has no place on disk.
 */
export function filesToAttach(data: Carried | null, isOnDisk: (file: File) => boolean): File[] | undefined {
  const files = [...(data?.files ?? [])];
  if (files.length === 0) return undefined;
  const isText = Boolean(data?.getData('text/plain')) && !files.some(isOnDisk);
  return isText ? undefined : files;
}
