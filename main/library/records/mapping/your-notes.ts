/** The section of a notes file that holds what the user wrote during the meeting. */
export const YOUR_NOTES_START = '<!-- noriva:your-notes -->';
export const YOUR_NOTES_END = '<!-- /noriva:your-notes -->';

/** The notes with new words under the section's heading; none when they have no such section. */
export function withYourNotes(note: string, text: string): string | undefined {
  const start = note.indexOf(YOUR_NOTES_START);
  const end = note.indexOf(YOUR_NOTES_END, start);
  if (start < 0 || end < 0) return undefined;
  const lines = note.slice(start, end).split('\n');
  const heading = lines.findIndex((line) => line.startsWith('## '));
  if (heading < 0) return undefined;
  return `${note.slice(0, start)}${lines.slice(0, heading + 1).join('\n')}\n\n${text}\n\n${note.slice(end)}`;
}
