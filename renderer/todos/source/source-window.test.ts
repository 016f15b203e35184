import { expect, test } from 'vitest';
import { FIRST_WINDOW, linesIn, more, showsSourceContext } from './source-window.ts';

const excerpt = (before: number, after: number) =>
  Array.from({ length: before + 1 + after }, (_, place) => ({
    text: String(place - before),
    isSourceLine: place === before,
  }));

test('shows two lines around the one that counts, and three more at each step', () => {
  const source = { excerpt: excerpt(6, 6) };
  const shown = (window = FIRST_WINDOW) => {
    const { lines, hasEarlier, hasLater } = linesIn(source, window);
    return [lines[0]?.text, lines.at(-1)?.text, hasEarlier, hasLater];
  };
  expect(shown()).toEqual(['-2', '2', true, true]);
  const later = more(FIRST_WINDOW, 'after');
  expect(shown(later)).toEqual(['-2', '5', true, true]);
  expect(shown(more(later, 'after'))).toEqual(['-2', '6', true, false]);
  expect(linesIn({ excerpt: excerpt(0, 1) }, FIRST_WINDOW)).toMatchObject({
    hasEarlier: false,
    hasLater: false,
  });
  expect(linesIn({ excerpt: [] }, FIRST_WINDOW).lines).toEqual([]);
});

test.each([
  [859, 'Planning', 1, false],
  [860, 'Planning', 0, true],
  [860, undefined, 1, true],
  [2000, undefined, 0, false],
])('%i pixels, the title %s and %i lines: %s', (width, title, lines, isShown) => {
  const source = { sessionId: 's', title, excerpt: excerpt(0, 0).slice(0, lines) };
  expect(showsSourceContext(width, source)).toBe(isShown);
  expect(showsSourceContext(width, undefined)).toBe(false);
});
