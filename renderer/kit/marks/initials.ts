/** The first letters of a name's first and last words, or of its only word. */
export function initialsOf(name: string): string {
  const words = name.split(/\s+/).filter(Boolean);
  const ends = words.length > 1 ? [words[0], words.at(-1)] : words;
  // A letter can take two code units: spreading a word gives whole ones.
  return ends
    .map((word) => [...(word ?? '')][0])
    .join('')
    .toUpperCase();
}
