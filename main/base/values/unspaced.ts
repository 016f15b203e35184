/** Japanese and Chinese part no words with blanks. Whoever looks for words asks here what is written like them. */

/** Kana, ideographs and the marks among them, for a class of characters in a pattern with the flag "u". */
export const UNSPACED = String.raw`\u3001-\u30ff\uff01-\uff0f\uff1a-\uff1f\uff66-\uff9f\p{Script=Han}`;

const WORDS_END = new RegExp(`[ ${UNSPACED}]`, 'u');

/** Where the word begins that a cut at this place would halve. Between kana or ideographs any place will do. */
export function wordStart(text: string, at = text.length): number {
  let start = at;
  while (start > 0 && !WORDS_END.test(text.charAt(start - 1))) start -= 1;
  return start;
}

/** The start of a text without the word that the cut halved, if it has others. */
export function wholeWords(start: string): string {
  return start.slice(0, wordStart(start) || start.length).trimEnd();
}
