/*
 * Checks on the server renderer which rows a long feed draws at first.
 */
import { createElement, useState } from 'react';
import { renderToString } from 'react-dom/server';
import { expect, test } from 'vitest';
import { useDrawnRows } from './feed-parts.tsx';

const HISTORY = Array.from({ length: 300 }, (_, place) => ({ key: String(place) }));

/** It opens empty, and its history comes later. */
function Thread() {
  const [rows, setRows] = useState<typeof HISTORY>([]);
  const drawn = useDrawnRows(rows);
  // Setting state while drawing makes React draw again at once, so the late history arrives even
  // here, where effects never run.
  if (rows.length === 0) setRows(HISTORY);
  return `${drawn[0]?.key} to ${drawn.at(-1)?.key}`;
}

// Of 300 rows the last nine are drawn, 291 to 299.
test('only the end of a long history is drawn at first, also when it comes after the thread was opened', () => {
  expect(renderToString(createElement(Thread))).toBe('291 to 299');
});
