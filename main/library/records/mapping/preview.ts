import { normalizeLine } from '../../../base/values/text.ts';

const FIRST_MESSAGE_CHARS = 60;

const HALF_AN_EMOJI = /[\ud800-\udbff]$/;

/** The beginning of a text on one line; none when it says nothing. */
export function preview(text: string | undefined, most = FIRST_MESSAGE_CHARS): string | undefined {
  const line = normalizeLine(text ?? '');
  if (line.length <= most) return line || undefined;
  return `${line.slice(0, most - 1).replace(HALF_AN_EMOJI, '')}…`;
}
