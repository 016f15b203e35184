import { createElement } from 'react';
import { renderToString } from 'react-dom/server';
import { expect, test, vi } from 'vitest';
import { lateFailures, useProblem } from './late-failures.ts';
import { endWriteSession } from './write-lanes.ts';

type Say = ReturnType<typeof useProblem>[1];

function Screen({ onDrawn }: { onDrawn: (say: Say) => void }) {
  onDrawn(useProblem()[1]);
  return null;
}

test('a screen that has gone leaves its problem to the window, until the account has left', () => {
  const onDrawn = vi.fn<(say: Say) => void>();
  // Drawn once, and never opened.
  renderToString(createElement(Screen, { onDrawn }));
  const say = onDrawn.mock.calls[0]?.[0] ?? expect.unreachable();
  const told: string[] = [];
  const stop = lateFailures.add((problem) => told.push(problem));
  say(undefined);
  say('Couldn’t delete that.');
  endWriteSession();
  say('Couldn’t save that.');
  stop();
  expect(told).toEqual(['Couldn’t delete that.']);
});
