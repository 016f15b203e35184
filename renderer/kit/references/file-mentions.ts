/** Files in a message to an agent: "@notes.md", or in quotes where the path has blanks. */
const MENTION = /(^|\s)@(?:"([^"\r\n]+)"|([^\s"]+))/g;

export function mentionFor(path: string): string {
  return /\s/.test(path) ? `@"${path}"` : `@${path}`;
}

/** The message without its mentions of known files, and those files. */
export function pullMentions(
  text: string,
  isKnown: (path: string) => boolean,
): { words: string; paths: string[] } {
  const paths = new Set<string>();
  const rest = text.replace(MENTION, (mention, before: string, quoted?: string, bare?: string) => {
    const path = quoted ?? bare ?? '';
    if (!isKnown(path)) return mention;
    paths.add(path);
    return before;
  });
  return { words: paths.size > 0 ? tidied(rest) : text, paths: [...paths] };
}

function tidied(text: string): string {
  return text
    .replace(/[ \t]+/g, ' ')
    .replace(/ ?\n ?/g, '\n')
    .trim();
}
