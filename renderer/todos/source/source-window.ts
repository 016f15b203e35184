/** Which lines of a transcript stand beside the to-do that came from one of them. */
import type { TodoSource } from '../../../main/library/todos/todo.ts';

/** What the to-do itself needs, and what the session takes beside it. */
const NOTES_MIN = 400;
const SOURCE_WIDTH = 460;

const NEAR = 2;
const MORE = 3;

/** Whether there is room for the source's context, and something to say. */
export function showsSourceContext(width: number, source: TodoSource | undefined): boolean {
  if (!source || width < NOTES_MIN + SOURCE_WIDTH) return false;
  return Boolean(source.title) || source.excerpt.length > 0;
}

export interface SourceWindow {
  before: number;
  after: number;
}

export const FIRST_WINDOW: SourceWindow = { before: NEAR, after: NEAR };

export function more(window: SourceWindow, side: keyof SourceWindow): SourceWindow {
  return { ...window, [side]: window[side] + MORE };
}

export function linesIn({ excerpt }: Pick<TodoSource, 'excerpt'>, { before, after }: SourceWindow) {
  const source = Math.max(
    0,
    excerpt.findIndex(({ isSourceLine }) => isSourceLine),
  );
  const first = Math.max(0, source - before);
  const end = source + after + 1;
  return { lines: excerpt.slice(first, end), hasEarlier: first > 0, hasLater: end < excerpt.length };
}
