import { useEffect, useEffectEvent, useState } from 'react';
import { failureText } from './failure-text.ts';

export type Answer<Result> =
  { status: 'loading' } | { status: 'ready'; result: Result } | { status: 'failed'; message: string };

const LOADING = { status: 'loading' } as const;

/** Asks once for each key, and keeps the answer no longer than its caller: pictures are large, and addresses expire. */
export function useAnswer<Result>(ask: () => Promise<Result>, key: string): Answer<Result> {
  const [held, setHeld] = useState<{ key: string; answer: Answer<Result> }>();
  const askNow = useEffectEvent(ask);
  useEffect(() => {
    let isWanted = true;
    const hold = (answer: Answer<Result>) => isWanted && setHeld({ key, answer });
    askNow().then(
      (result) => hold({ status: 'ready', result }),
      (error) => hold({ status: 'failed', message: failureText(error) }),
    );
    return () => {
      isWanted = false;
    };
  }, [key]);
  return held?.key === key ? held.answer : LOADING;
}
