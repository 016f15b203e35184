import { createHash } from 'node:crypto';

/**
 * The id of something that an account begins with. The same name always gives the same id, so that others can name
 * it. Some records insist on the seventh version of such ids, whose time is made up here.
 */
export function namedId(name: string, version: 5 | 7 = 5): string {
  const digits = createHash('sha256').update(name).digest('hex');
  return [
    digits.slice(0, 8),
    digits.slice(8, 12),
    `${version}${digits.slice(13, 16)}`,
    `8${digits.slice(17, 20)}`,
    digits.slice(20, 32),
  ].join('-');
}
