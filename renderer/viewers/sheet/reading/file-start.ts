import { isZip } from '../../archive/unpacked-files.ts';
import { textOf } from '../../frame/text-of.ts';

/**
 * What a file holds that is no sheet by its name alone, told by its first bytes. The reader of workbooks knows more
 * formats than people have, and in some of them a few bytes stand for a billion rows.
 */
export function contentKind(bytes: Uint8Array): 'workbook' | 'text' | undefined {
  const [first, second = 0] = bytes;
  const isOfExcel = (first === 0xd0 && second === 0xcf) || (first === 0x09 && second <= 0x08);
  const start = textOf(bytes.subarray(0, 1000));
  if (isZip(bytes) || isOfExcel || start.trimStart().startsWith('<')) return 'workbook';
  return /\p{Cc}/u.test(start.replace(/\s/g, '')) ? undefined : 'text';
}
