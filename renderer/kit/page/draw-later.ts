/**
 * The rest of something long, of which what is in sight was drawn first: it follows while nothing else waits, or at
 * once where somebody needs all of it.
 */
import { startTransition } from 'react';
import { flushSync } from 'react-dom';

const LONGEST_WAIT_MS = 200;

const waiting = new Set<() => void>();

/** Answers how to leave it. */
export function drawLater(draw: () => void): () => void {
  const idle = requestIdleCallback(() => startTransition(draw), { timeout: LONGEST_WAIT_MS });
  waiting.add(draw);
  document.addEventListener('selectstart', selectAll);
  return () => {
    cancelIdleCallback(idle);
    waiting.delete(draw);
  };
}

/** What is drawn may have a rest of its own. */
export function drawMoreNow() {
  const rests = [...waiting];
  waiting.clear();
  flushSync(() => {
    for (const draw of rests) draw();
  });
}

export function drawAllNow() {
  while (waiting.size > 0) drawMoreNow();
}

/** The page itself is where a selection of everything starts. Only what is drawn can be in it. */
function selectAll({ target }: Event) {
  if (target === document.body) drawAllNow();
}
