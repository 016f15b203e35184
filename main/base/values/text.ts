/**
 * Lengths and cuts of conversation texts. Limits that people meet count code points, so that an emoji is one
 * character; limits of plain identifiers count UTF-16 units. White space is what `\s` and `trim` take.
 */
export function codePoints(text: string): number {
  let count = 0;
  for (let at = 0; at < text.length; at += 1) {
    if (isPair(text, at)) at += 1;
    count += 1;
  }
  return count;
}

/** The first code points of a text; the text itself when it has no more. */
export function firstCodePoints(text: string, most: number): string {
  let at = 0;
  for (let count = 0; count < most && at < text.length; count += 1) at += isPair(text, at) ? 2 : 1;
  return text.slice(0, at);
}

function isPair(text: string, at: number): boolean {
  return (text.codePointAt(at) ?? 0) > 0xffff;
}

/** One line: every run of white space is one space, and none stands at the ends. */
export function normalizeLine(text: string): string {
  return text.replace(/\s+/g, ' ').trim();
}

/**
 * A text that has room for some UTF-16 units: cut to one less, without blanks at the cut, and "…" after it.
 * An emoji that the cut would halve goes whole, since half of one shows as a broken character.
 */
export function shortened(text: string, most: number): string {
  if (text.length <= most) return text;
  const end = isPair(text, most - 2) ? most - 2 : most - 1;
  return `${text.slice(0, end).trimEnd()}…`;
}

/**
 * Characters that nobody sees, and those that show the words behind them in another order: with one of these after its
 * "a", "afdp.exe" reads "aexe.pdf". Some flags are spelt with the former.
 */
export const UNSEEN =
  /[\u202a-\u202e\u2066-\u2069]|(?<!\u{1f3f4}[\u{e0061}-\u{e007a}]{0,5})[\u{e0000}-\u{e007f}]/gu;

/** A text that reads as it stands, with such characters named. */
export function asItStands(text: string): string {
  return text.replace(UNSEEN, (character) => `⟨U+${character.codePointAt(0)?.toString(16).toUpperCase()}⟩`);
}

/** From each word of some lists to the name of its list. Where two lists hold a word, the earlier wins. */
export function nameByWord<Name extends string>(
  lists: { readonly [Each in Name]: string },
): Map<string, Name> {
  const names = new Map<string, Name>();
  for (const name in lists) {
    for (const word of lists[name].split(' ')) {
      if (!names.has(word)) names.set(word, name);
    }
  }
  return names;
}

/** The order of texts by their code units: ISO times and ids sort by it, and no language changes it. */
export function compareTexts(one: string, other: string): number {
  if (one === other) return 0;
  return one < other ? -1 : 1;
}

/** Facts in one line, as "Claude · Working". What is empty or absent is left out. */
export function dotted(...parts: readonly (string | number | false | null | undefined)[]): string {
  return parts.filter(Boolean).join(' · ');
}
