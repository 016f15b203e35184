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

/** Changes what the notes say, and leaves the user's own words in them as they are. */
export function aroundOwnNotes(note: string, change: (text: string) => string): string {
  const lines = note.split('\n');
  const block = ownBlockIn(lines);
  if (!block) return change(note);
  const part = (from: number, to?: number) => lines.slice(from, to).join('\n');
  const after = block.closing + 1;
  return [change(part(0, block.opening)), part(block.opening, after), change(part(after))].join('\n');
}

/** The lines of its markers. */
function ownBlockIn(lines: readonly string[]): { opening: number; closing: number } | undefined {
  const opening = lines.findIndex(isOpening);
  const closing = opening < 0 ? -1 : lines.findIndex((line, at) => at > opening && isClosing(line));
  return closing < 0 ? undefined : { opening, closing };
}

/** A note around the user's own words, which are absent where there are none. */
export function splitYourNotes(note: string): { before: string; own?: string; after: string } {
  const lines = note.split('\n');
  const block = ownBlockIn(lines);
  if (!block) return { before: unmarked(lines), after: '' };
  const { opening, closing } = block;
  const own = unmarked(lines.slice(opening + 1, closing));
  return {
    before: unmarked(lines.slice(0, opening)),
    ...(own.trim() && { own }),
    after: unmarked(lines.slice(closing + 1)),
  };
}
