/** In which Excel writes CSV files, and Windows the names in archives, on computers that speak these languages. */
const OLDER_ENCODINGS = [
  [/^ja\b/, 'shift_jis'],
  [/^zh-(?:Hant|TW|HK)/, 'big5'],
] as const;

/** UTF-8, unless a mark at its start says UTF-16, as Excel and older Windows programs write it. */
export function textOf(bytes: Uint8Array): string {
  const [first, second] = bytes;
  const isLittleEndian = first === 0xff && second === 0xfe;
  const isBigEndian = first === 0xfe && second === 0xff;
  const marked = isLittleEndian ? 'utf-16le' : isBigEndian ? 'utf-16be' : undefined;
  return new TextDecoder(marked ?? olderEncodingOf(bytes)).decode(bytes);
}

/** Nothing for a text that is UTF-8, or that nobody wrote in the computer's own older encoding. */
export function olderEncodingOf(bytes: Uint8Array): string | undefined {
  const [, older] = OLDER_ENCODINGS.find(([language]) => language.test(navigator.language)) ?? [];
  return older && !isIn('utf-8', bytes) && isIn(older, bytes) ? older : undefined;
}

/** A file that was read in part may end within a character. */
function isIn(encoding: string, bytes: Uint8Array): boolean {
  try {
    new TextDecoder(encoding, { fatal: true }).decode(bytes, { stream: true });
    return true;
  } catch {
    return false;
  }
}
