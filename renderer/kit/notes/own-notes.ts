/** The user's own words inside a session's notes: between two marker lines that never show. */
const OWN_OPEN = /^<!--\s*noriva:your-notes\s*-->$/i;
const OWN_CLOSE = /^<!--\s*\/noriva:your-notes\s*-->$/i;

const isOpening = (line: string) => OWN_OPEN.test(line.trim());
const isClosing = (line: string) => OWN_CLOSE.test(line.trim());

export function isOwnMarker(line: string): boolean {
  return isOpening(line) || isClosing(line);
}

export function withoutOwnMarkers(text: string): string {
  return /noriva:your-notes/i.test(text) ? unmarked(text.split('\n')) : text;
}

function unmarked(lines: readonly string[]): string {
  return lines.filter((line) => !isOwnMarker(line)).join('\n');
}

/** A note around the user's own words, which are absent where there are none. */
export function splitYourNotes(note: string): { before: string; own?: string; after: string } {
  const lines = note.split('\n');
  const opening = lines.findIndex(isOpening);
  const closing = opening < 0 ? -1 : lines.findIndex((line, at) => at > opening && isClosing(line));
  if (closing < 0) return { before: unmarked(lines), after: '' };
  const own = unmarked(lines.slice(opening + 1, closing));
  return {
    before: unmarked(lines.slice(0, opening)),
    ...(own.trim() && { own }),
    after: unmarked(lines.slice(closing + 1)),
  };
}
