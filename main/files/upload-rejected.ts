/** A file can't go up. The message says why, in words for the person who chose it. */
export class UploadRejected extends Error {
  override name = 'UploadRejected';

  /** So it reaches a page, which takes a name off only where that ends in "Error". */
  override toString(): string {
    return `Error: ${this.message}`;
  }
}
