import { useEffect, useEffectEvent, useReducer, useRef } from 'react';
import { followDraft, readDraft, readQuote } from '../draft/draft-store.ts';
import { afterWords, wordsOf } from '../draft/sent-words.ts';

interface Pressed {
  /** All that stood in the field, without what has been sent since. */
  text: string;
  keyNow: () => string;
}

/**
 * Whether the first of what stands in the field can go by itself. Names, pills and a reply are settled for all of it, so
 * what may have any waits for the next press.
 */
export function goesAlone(key: string, text: string): boolean {
  return readQuote(key) === undefined && !text.includes('@') && wordsOf(text) === text.trim();
}

/**
 * Send is pressed again while a message is still on its way: what stands in the field by then goes next, as a message
 * of its own. Whoever has gone to another chat meanwhile finds it where it was typed.
 */
export function usePressedMeanwhile(key: string, isFree: boolean, send: (text: string) => void) {
  const pressed = useRef<Pressed[]>([]);
  const underWay = useRef<Pick<Pressed, 'keyNow'>>(undefined);
  const [settled, countSettled] = useReducer((count: number) => count + 1, 0);

  const sendNext = useEffectEvent(() => {
    if (underWay.current) return;
    const [next, ...others] = pressed.current;
    pressed.current = [];
    if (next?.keyNow() !== key || !readDraft(key).text.startsWith(next.text)) return;
    send(next.text);
    // Where it didn't go, the next press is for all that stands there.
    if (underWay.current) pressed.current = others;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a message may settle before its sending was drawn
  useEffect(() => {
    if (isFree) sendNext();
  }, [isFree, settled]);

  return {
    /** Also before it was drawn that a message is on its way. */
    mustWait: () => [underWay.current, ...pressed.current].some((each) => each?.keyNow() === key),
    press() {
      const { text } = readDraft(key);
      if (text !== pressed.current.at(-1)?.text) pressed.current.push({ text, keyNow: followDraft(key) });
    },
    begin() {
      underWay.current = { keyNow: followDraft(key) };
    },
    /** Without words, the message wasn't taken: it is back in the field, and what was written behind it stays there. */
    settle(words: string | undefined) {
      const left = words === undefined ? [] : pressed.current;
      pressed.current = left
        .map(({ text, keyNow }) => ({ text: afterWords(text, words ?? ''), keyNow }))
        .filter(({ text }) => text !== '');
      underWay.current = undefined;
      countSettled();
    },
  };
}
