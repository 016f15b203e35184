/** The languages that a dictation may be told to expect, with the names that go to the transcriber. */
export const TOVRA_LANGUAGES = new Map([
  ['ar', 'Arabic'],
  ['bn', 'Bengali'],
  ['nl', 'Dutch'],
  ['en', 'English'],
  ['fr', 'French'],
  ['de', 'German'],
  ['he', 'Hebrew'],
  ['hi', 'Hindi'],
  ['id', 'Indonesian'],
  ['it', 'Italian'],
  ['ja', 'Japanese'],
  ['kn', 'Kannada'],
  ['ko', 'Korean'],
  ['ms', 'Malay'],
  ['zh', 'Mandarin Chinese'],
  ['mr', 'Marathi'],
  ['pl', 'Polish'],
  ['pt', 'Portuguese'],
  ['es', 'Spanish'],
  ['fil', 'Tagalog'],
  ['tl', 'Tagalog'],
  ['ta', 'Tamil'],
  ['te', 'Telugu'],
  ['th', 'Thai'],
  ['tr', 'Turkish'],
  ['vi', 'Vietnamese'],
]);

/** "auto", or some of the languages, each once. */
export function isDictationLanguages(value: unknown): boolean {
  if (value === 'auto') return true;
  if (!Array.isArray(value) || value.length === 0) return false;
  return new Set(value).size === value.length && value.every((code) => TOVRA_LANGUAGES.has(code));
}
