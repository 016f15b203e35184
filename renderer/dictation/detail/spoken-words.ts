/**
 * Which of the spoken words the clean-up has dropped: those that the longest run of words which both texts share
 * leaves out. Words that only the delivered text has aren't told.
 */
export interface SpokenPiece {
  text: string;
  removed: boolean;
}

/** Blanks; a kana, an ideograph or a Hangul syllable, each a word by itself; anything else up to the next of these. */
const TOKENS =
  /\s+|[\u3040-\u30ff\u3400-\u4dbf\u4e00-\u9fff\uac00-\ud7af]|[^\s\u3040-\u30ff\u3400-\u4dbf\u4e00-\u9fff\uac00-\ud7af]+/gu;

/** Case and punctuation don't count. */
function keyOf(token: string): string {
  return token.toLocaleLowerCase().replace(/[\s\p{P}\p{S}]/gu, '');
}

const tokensOf = (text: string): string[] => text.match(TOKENS) ?? [];

export function diffWords(raw: string, delivered: string): SpokenPiece[] {
  const tokens = tokensOf(raw);
  const spoken = tokens.flatMap((token, place) => {
    const key = keyOf(token);
    return key ? [{ key, place }] : [];
  });
  const kept = tokensOf(delivered).map(keyOf).filter(Boolean);
  const removed = droppedPlaces(spoken, kept);
  return joined(tokens, (token, place) => removed.has(place) || (isBlank(token) && removed.has(place - 1)));
}

const isBlank = (token: string) => token.trim() === '';

interface SpokenWord {
  key: string;
  /** Among all the tokens. */
  place: number;
}

function droppedPlaces(spoken: readonly SpokenWord[], kept: readonly string[]): Set<number> {
  const lengths = sharedLengths(spoken, kept);
  const dropped = new Set<number>();
  let next = 0;
  for (const [at, { key, place }] of spoken.entries()) {
    // On a tie the kept word is passed over, so that equal words match as early as they can.
    while (next < kept.length && kept[next] !== key && lengths(at, next + 1) >= lengths(at + 1, next)) next++;
    if (next < kept.length && kept[next] === key) next++;
    else dropped.add(place);
  }
  return dropped;
}

/** The longest run shared by all from one spoken and one kept word on. */
function sharedLengths(spoken: readonly SpokenWord[], kept: readonly string[]) {
  const width = kept.length + 1;
  const cells = new Uint16Array((spoken.length + 1) * width);
  const cell = (at: number, next: number) => cells[at * width + next] ?? 0;
  for (let at = spoken.length - 1; at >= 0; at--) {
    for (let next = kept.length - 1; next >= 0; next--) {
      cells[at * width + next] =
        spoken[at]?.key === kept[next]
          ? cell(at + 1, next + 1) + 1
          : Math.max(cell(at + 1, next), cell(at, next + 1));
    }
  }
  return cell;
}

/** Neighbours that share their lot are one piece, so that all pieces together are the text. */
function joined(
  tokens: readonly string[],
  isRemoved: (token: string, place: number) => boolean,
): SpokenPiece[] {
  const pieces: SpokenPiece[] = [];
  for (const [place, token] of tokens.entries()) {
    const removed = isRemoved(token, place);
    const last = pieces.at(-1);
    if (last?.removed === removed) last.text += token;
    else pieces.push({ text: token, removed });
  }
  return pieces;
}
