/** A file can't go up. The message says why, in words for the person who chose it. */
export class UploadRejected extends Error {
  /** Pages take the name off where it ends in "Error". */
  override name = 'UploadError';
}
