/** The user's own words among the notes: a heading, where they begin with one, and what stands below it. */
export function ownTextOf(block: string): { heading: string; text: string } {
  const lines = block.split('\n');
  const first = lines.findIndex((line) => line.trim() !== '');
  const heading = lines[first] ?? '';
  if (!/^#{1,6}\s/.test(heading)) return { heading: '', text: block };
  const text = lines.slice(first + 1).join('\n');
  return { heading, text: text.replace(/^(?:[ \t]*\n)+/, '').trimEnd() };
}
