import { useEffect, useEffectEvent, useState } from 'react';
import type { AttachController } from './attach-controller.ts';

interface FilesFirst {
  submit: () => void;
  /** Send was pressed, and waits. What is typed by now isn't meant for this message. */
  waits: boolean;
}

/**
 * The press of Send waits for files that are still looked at: a large picture takes longer than the way from pasting it
 * to Enter. The message stays where one of them wasn't added, and where its author has gone to another draft.
 */
export function useFilesFirst(
  key: string,
  { looking = false, notes = [] }: Partial<Pick<AttachController, 'looking' | 'notes'>> = {},
  submit: () => void,
): FilesFirst {
  const [pressedIn, setPressedIn] = useState<string>();
  const sendSeen = useEffectEvent(() => {
    setPressedIn(undefined);
    if (pressedIn === key && notes.length === 0) submit();
  });
  useEffect(() => {
    if (pressedIn !== undefined && !looking) sendSeen();
  }, [pressedIn, looking]);
  return { submit: () => (looking ? setPressedIn(key) : submit()), waits: looking && pressedIn === key };
}
