import { t } from '../kit/translator.ts';

const RANGE_NOT_SATISFIABLE = 416;

/** The start of a local copy. One byte more than the limit is asked for, so that a longer file shows itself. */
export async function readFileText(
  url: string,
  limit: number,
): Promise<{ text: string; truncated: boolean }> {
  const answer = await fetch(url, { headers: { Range: `bytes=0-${limit}` } }).catch(() => undefined);
  // Only an empty file has no first byte.
  if (answer?.status === RANGE_NOT_SATISFIABLE) return { text: '', truncated: false };
  if (!answer?.ok) throw new Error(t('files.not-read'));
  const bytes = await answer.arrayBuffer();
  return { text: new TextDecoder().decode(bytes.slice(0, limit)), truncated: bytes.byteLength > limit };
}
