/**
 * Where an account has entities redacted, turns are redacted here, so that they keep their speakers, and taken only
 * when they agree with the service's own redacted text. Anything less certain becomes one turn of that text.
 */
import { present } from '../../base/values/stored-values.ts';
import type { EntitySpan } from '../live-meeting.ts';
import { markInsensitive } from './latin-marks.ts';
import { type ScribeTurn, type Spellings, spelledText } from './turns.ts';

const PLACEHOLDER = /\{([A-Z_]+?)(?:_\d+)?\}/g;
const ALL_REDACTED = '{REDACTED}';

/** The redacted turns, if every entity was placed. None when no way of redacting them gives the service's text. */
export function agreedRedaction(
  turns: readonly ScribeTurn[],
  redactedText: string | undefined,
  spellings: Spellings,
): ScribeTurn[] | undefined {
  const full = turns.map((turn) => redacted(turn, () => true));
  if (redactedText === undefined) return full;
  const types = redactedTypes(redactedText);
  const typed = turns.map((turn) => redacted(turn, (type) => types.has(type)));
  const theirs = spelledText(plainPlaceholders(redactedText), spellings);
  return [full, typed].find((candidate) => sameText(candidate.map(({ text }) => text).join(' '), theirs));
}

/** One turn for a whole segment, under the speaker who said most of it. There must be a turn. */
export function fallbackTurn(
  turns: readonly ScribeTurn[],
  redactedText: string | undefined,
  spellings: Spellings,
): ScribeTurn {
  const length = ({ startMs, endMs }: ScribeTurn) => endMs - startMs;
  const longest = turns.reduce((best, turn) => (length(turn) > length(best) ? turn : best));
  return present({
    speaker: longest.speaker,
    text: spelledText(plainPlaceholders(redactedText?.trim() ?? ''), spellings) || ALL_REDACTED,
    startMs: (turns[0] ?? longest).startMs,
    endMs: Math.max(...turns.map(({ endMs }) => endMs)),
    marks: [],
  });
}

function redacted(turn: ScribeTurn, isChosen: (type: string) => boolean): ScribeTurn {
  if (!turn.entities?.some(({ type }) => isChosen(type))) return turn;
  const entities: EntitySpan[] = [];
  let text = '';
  let copied = 0;
  for (const { start, end, type } of turn.entities) {
    text += turn.text.slice(copied, start);
    const shown = isChosen(type) ? placeholder(type) : turn.text.slice(start, end);
    entities.push({ start: text.length, end: text.length + shown.length, type });
    text += shown;
    copied = end;
  }
  return { ...turn, text: text + turn.text.slice(copied), marks: [], entities };
}

function placeholder(type: string): string {
  return `{${type.toUpperCase()}}`;
}

/** The service numbers its placeholders; ours aren't. */
function plainPlaceholders(text: string): string {
  return text.replace(PLACEHOLDER, '{$1}');
}

function redactedTypes(text: string): Set<string> {
  return new Set([...text.matchAll(PLACEHOLDER)].map(([, type = '']) => type.toLowerCase()));
}

function sameText(one: string, other: string): boolean {
  return markInsensitive(one) === markInsensitive(other);
}
