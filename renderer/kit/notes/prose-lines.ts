const FENCE = /^ {0,3}(?:`{3,}|~{3,})/;

/** Changes the lines of a text that aren't code between fences. */
export function mapProse(text: string, change: (line: string) => string): string {
  let inCode = false;
  const lines = text.split('\n').map((line) => {
    if (!FENCE.test(line)) return inCode ? line : change(line);
    inCode = !inCode;
    return line;
  });
  return lines.join('\n');
}
