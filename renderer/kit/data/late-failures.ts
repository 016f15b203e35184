/** What was changed on a screen that has been left since, and couldn't be: its author takes it for done. */
import { useCallback, useEffect, useRef, useState } from 'react';
import { createListeners } from '../../../main/base/listeners.ts';
import { pinWriteSession } from './write-lanes.ts';

export const lateFailures = createListeners<[text: string]>();

/** Why the last write of a screen failed. Said after the screen has gone, it is told to the window. */
export function useProblem(): [problem: string | undefined, say: (problem: string | undefined) => void] {
  const [problem, setProblem] = useState<string>();
  const [isSignedIn] = useState(() => pinWriteSession());
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  const say = useCallback(
    (text: string | undefined) => {
      if (isOpen.current) setProblem(text);
      else if (text !== undefined && isSignedIn()) lateFailures.tell(text);
    },
    [isSignedIn],
  );
  return [problem, say];
}
