import { useEffect, useEffectEvent, useState } from 'react';
import { failureText } from './failure-text.ts';

export type Answer<Result> =
  { status: 'loading' } | { status: 'ready'; result: Result } | { status: 'failed'; message: string };

const LOADING = { status: 'loading' } as const;

const atOnce = () => 0;

/**
 * Asks once for each key, and keeps the answer no longer than its caller: pictures are large, and addresses expire.
 * `stay` says how many milliseconds the caller must be there before it is worth asking.
 */
export function useAnswer<Result>(
  ask: () => Promise<Result>,
  key: string,
  stay: () => number = atOnce,
): Answer<Result> {
  const [held, setHeld] = useState<{ key: string; answer: Answer<Result> }>();
  const askNow = useEffectEvent(ask);
  const stayNow = useEffectEvent(stay);
  useEffect(() => {
    let isWanted = true;
    const hold = (answer: Answer<Result>) => isWanted && setHeld({ key, answer });
    const begin = () =>
      void askNow().then(
        (result) => hold({ status: 'ready', result }),
        (error) => hold({ status: 'failed', message: failureText(error) }),
      );
    const wait = stayNow();
    const timer = wait > 0 ? setTimeout(begin, wait) : begin();
    return () => {
      isWanted = false;
      if (timer) clearTimeout(timer);
    };
  }, [key]);
  return held?.key === key ? held.answer : LOADING;
}
