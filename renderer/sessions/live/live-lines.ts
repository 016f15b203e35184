/** A live meeting's lines as they are drawn. */
import type { LiveLine } from '../../../main/live/live-meeting.ts';
import { type SpeakerShade, speakerShades } from '../speakers/speaker-shades.ts';

export interface TextPart {
  text: string;
  /** What the words name, where they name something. */
  entity?: string;
}

/** A line's text, broken where something is named. What overlaps, or reaches past the text, names nothing. */
export function partsOf({ text, entities = [] }: Pick<LiveLine, 'text' | 'entities'>): TextPart[] {
  const parts: TextPart[] = [];
  let at = 0;
  for (const { start, end, type } of entities) {
    if (start < at || end > text.length) continue;
    if (start > at) parts.push({ text: text.slice(at, start) });
    parts.push({ text: text.slice(start, end), entity: type });
    at = end;
  }
  if (at < text.length || parts.length === 0) parts.push({ text: text.slice(at) });
  return parts;
}

export function shadesOf(lines: readonly Pick<LiveLine, 'who'>[]): ReadonlyMap<string, SpeakerShade> {
  const shadeOf = speakerShades();
  return new Map([...new Set(lines.map(({ who }) => who))].map((who) => [who, shadeOf(who)]));
}
