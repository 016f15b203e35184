import { useEffect, useEffectEvent, useMemo } from 'react';
import type { AttachController } from '../attachments/attach-controller.ts';
import { followDraft, readDraft, readQuote } from '../draft/draft-store.ts';
import { mentionWords } from '../draft/mention-words.ts';
import { afterWords, wordsOf } from '../draft/sent-words.ts';
import { createDraftStates, stateOf, useDraftState } from '../draft/use-draft-state.ts';

/**
 * All that stood in the field, without what has been sent since. Undefined where files were still looked at: the message
 * is whatever stands there with them.
 */
type Press = string | undefined;

const NO_PRESSES: readonly Press[] = [];
const pressesOfDrafts = createDraftStates(NO_PRESSES);
const draftsOnTheWay = createDraftStates(false);

/**
 * Whether the first of what stands in the field can go by itself. Names, pills and a reply are settled for all of it, so
 * what may have any waits for the next press.
 */
export function goesAlone(key: string, text: string): boolean {
  return readQuote(key) === undefined && mentionWords(text).length === 0 && wordsOf(text) === text.trim();
}

/**
 * Presses of Send that wait. One waits for files that are still looked at, since a large picture takes longer than the
 * way from pasting it to Enter; the message stays where one of them wasn't added. The others wait for the message before
 * them, and send what stood in the field by then. Whoever goes to another chat meanwhile finds it where it was typed.
 */
export function usePresses(
  key: string,
  { looking = false, notes = [] }: Partial<Pick<AttachController, 'looking' | 'notes'>> = {},
  send: (text: string | undefined) => void,
) {
  const [isSending, setSending] = useDraftState(draftsOnTheWay, key);
  const [drawn, setWaiting] = useDraftState(pressesOfDrafts, key);
  // A press and a message that settles count at once, drawn or not, and also where the draft gets another key.
  const keyNow = useMemo(() => followDraft(key), [key]);
  const isUnderWay = () => stateOf(draftsOnTheWay, keyNow());
  const waiting = () => stateOf(pressesOfDrafts, keyNow());

  const sendNext = useEffectEvent(() => {
    const [next, ...others] = waiting();
    if (isUnderWay() || waiting().length === 0) return;
    setWaiting(NO_PRESSES);
    const lacksFile = next === undefined && notes.length > 0;
    if (lacksFile || !readDraft(key).text.startsWith(next ?? '')) return;
    send(next);
    // Where it didn't go, the next press is for all that stands there.
    if (isUnderWay()) setWaiting(others);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each message that settles lets the next press go
  useEffect(() => {
    if (!looking && !isSending) sendNext();
  }, [looking, isSending, drawn]);

  useEffect(
    () => () => {
      if (keyNow() === key) setWaiting(NO_PRESSES);
    },
    [key, keyNow, setWaiting],
  );

  return {
    isSending,
    /** What is typed by now isn't meant for the message that waits for its files. */
    isLocked: looking && drawn.includes(undefined),
    mustWait: () => isUnderWay() || waiting().length > 0,
    press() {
      const text = looking ? undefined : readDraft(key).text;
      const before = waiting();
      if (before.length === 0 || before.at(-1) !== text) setWaiting([...before, text]);
    },
    begin: () => setSending(true),
    /** Without words, the message wasn't taken: it is back in the field, and what was written behind it stays there. */
    settle(words: string | undefined) {
      const rests = words === undefined ? [] : waiting().map((text) => text && afterWords(text, words));
      const left = rests.filter((text) => text !== '');
      setWaiting(left.length > 0 ? left : NO_PRESSES);
      setSending(false);
    },
  };
}
