/*
 * Lists the archive behind a URL by giving `listZip` a reader that fetches byte ranges; an answer
 * that isn't ok rejects instead of being parsed.
 */
import { t } from '../../kit/translator.ts';
import { FileReadError, opening } from '../frame/viewer.ts';
import { listZip, type ZipListing } from './list-zip.ts';

export function loadListing(url: string): Promise<ZipListing> {
  async function read(range: string): Promise<Uint8Array> {
    const answer = await fetch(url, { headers: { Range: range } });
    if (!answer.ok) throw new FileReadError(t('files.not-read'));
    return new Uint8Array(await answer.arrayBuffer());
  }
  return opening(listZip(read), t('files.archive-not-read'));
}
