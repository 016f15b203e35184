import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { createStore, useStore } from '../../kit/data/store.ts';
import type { AttachController } from '../attachments/attach-controller.ts';
import { followDraft, readDraft, readQuote } from '../draft/draft-store.ts';
import { afterWords, wordsOf } from '../draft/sent-words.ts';

interface Press {
  keyNow: () => string;
  /**
   * All that stood in the field, without what has been sent since. Absent where files were still looked at: the message
   * is whatever stands there with them.
   */
  text?: string;
}

/**
 * Whether the first of what stands in the field can go by itself. Names, pills and a reply are settled for all of it, so
 * what may have any waits for the next press.
 */
export function goesAlone(key: string, text: string): boolean {
  return readQuote(key) === undefined && !text.includes('@') && wordsOf(text) === text.trim();
}

/**
 * Presses of Send that wait. One waits for files that are still looked at, since a large picture takes longer than the
 * way from pasting it to Enter; the message stays where one of them wasn't added. The others wait for the message before
 * them, and send what stood in the field by then. Whoever has gone to another chat meanwhile finds it where it was typed.
 */
export function usePresses(
  key: string,
  { looking = false, notes = [] }: Partial<Pick<AttachController, 'looking' | 'notes'>> = {},
  isSending: boolean,
  send: (text: string | undefined) => void,
) {
  // No state of React's: a press and a message that settles count at once, drawn or not.
  const [waiting] = useState(() => createStore<readonly Press[]>([]));
  const drawn = useStore(waiting);
  const underWay = useRef<Press['keyNow']>(undefined);
  const isHere = ({ keyNow }: Press) => keyNow() === key;

  const sendNext = useEffectEvent(() => {
    const [next, ...others] = waiting.get();
    if (underWay.current || !next) return;
    waiting.set([]);
    const lacksFile = next.text === undefined && notes.length > 0;
    if (!isHere(next) || lacksFile || !readDraft(key).text.startsWith(next.text ?? '')) return;
    send(next.text);
    // Where it didn't go, the next press is for all that stands there.
    if (underWay.current) waiting.set(others);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each message that settles lets the next press go
  useEffect(() => {
    if (!looking && !isSending) sendNext();
  }, [looking, isSending, drawn]);

  return {
    /** What is typed by now isn't meant for the message that waits for its files. */
    isLocked: looking && drawn.some((press) => press.text === undefined && isHere(press)),
    mustWait: () => underWay.current?.() === key || waiting.get().some(isHere),
    press() {
      const text = looking ? undefined : readDraft(key).text;
      const before = waiting.get();
      if (before.length === 0 || before.at(-1)?.text !== text)
        waiting.set([...before, { keyNow: followDraft(key), text }]);
    },
    begin() {
      underWay.current = followDraft(key);
    },
    /** Without words, the message wasn't taken: it is back in the field, and what was written behind it stays there. */
    settle(words: string | undefined) {
      underWay.current = undefined;
      const left = words === undefined ? [] : waiting.get();
      waiting.set(
        left.flatMap(({ text, keyNow }) => {
          const rest = text && afterWords(text, words ?? '');
          return rest === '' ? [] : { text: rest, keyNow };
        }),
      );
    },
  };
}
