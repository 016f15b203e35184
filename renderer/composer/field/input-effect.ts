/** What each kind of input does to a draft. Formatting, and whatever else isn't named here, does nothing. */
import { after, before, lineEnd, lineStart, wordAfter, wordBefore } from '../draft/caret-steps.ts';
import type { TextRange } from '../looks/shown-markers.ts';

type Step = (text: string, offset: number) => number;

const REACHES: readonly [ending: string, Step][] = [
  ['ContentBackward', before],
  ['ContentForward', after],
  ['WordBackward', wordBefore],
  ['WordForward', wordAfter],
  ['LineBackward', lineStart],
  ['LineForward', lineEnd],
];

export function inputEffect(
  inputType: string,
  given: string,
  text: string,
  range: TextRange,
): { range: TextRange; inserted: string; by: 'type' | 'paste' } | undefined {
  switch (inputType) {
    case 'insertText':
    case 'insertReplacementText':
      return { range, inserted: given, by: 'type' };
    case 'insertLineBreak':
    case 'insertParagraph':
      return { range, inserted: '\n', by: 'type' };
    case 'insertFromPaste':
    case 'insertFromDrop':
      return { range, inserted: given, by: 'paste' };
    default:
      return inputType.startsWith('delete')
        ? { range: deleted(inputType, text, range), inserted: '', by: 'type' }
        : undefined;
  }
}

function deleted(inputType: string, text: string, [start, end]: TextRange): TextRange {
  const step = REACHES.find(([ending]) => inputType.endsWith(ending))?.[1];
  if (start !== end || !step) return [start, end];
  const reached = step(text, start);
  if (!inputType.includes('Word')) return [Math.min(start, reached), Math.max(start, reached)];
  return withinLines(text, start, reached);
}

/** Where no blanks part the words, the next one is the whole line: a line's end goes by itself. */
function withinLines(text: string, start: number, reached: number): TextRange {
  if (reached < start) return [Math.max(reached, text.lastIndexOf('\n', start - 1)), start];
  const end = text.indexOf('\n', start);
  return [start, end < 0 ? reached : Math.min(reached, end + 1)];
}
