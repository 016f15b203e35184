import { startTransition, useEffect, useState } from 'react';
import type { CodeLanguage } from '../file-language.ts';
import { colourLines } from './colour-lines.ts';
import type { TokenLine } from './token.ts';

/** The lines in colour, once all of them are. Until then, and where that fails, they are read as they are. */
export function useTokenLines(
  lines: readonly string[] | undefined,
  language: CodeLanguage | undefined,
): readonly TokenLine[] | undefined {
  const [coloured, setColoured] = useState<{ of: readonly string[]; lines: readonly TokenLine[] }>();

  useEffect(() => {
    if (!lines || !language) return;
    const leaving = new AbortController();
    colourLines(lines, language, leaving.signal).then(
      // Thousands of lines change at once: that is drawn in between whatever else there is to do.
      (tokens) => startTransition(() => setColoured({ of: lines, lines: tokens })),
      () => {},
    );
    return () => leaving.abort();
  }, [lines, language]);

  return coloured && coloured.of === lines ? coloured.lines : undefined;
}
