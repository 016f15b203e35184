import { useState } from 'react';

/**
 * Tells whether a request is under way. How it ended is not its business: the sign-in's next state says that,
 * and a refused request leaves the step as it is.
 */
export function useRequest(): [underWay: boolean, follow: (request: Promise<unknown>) => Promise<void>] {
  const [underWay, setUnderWay] = useState(false);
  async function follow(request: Promise<unknown>) {
    setUnderWay(true);
    await Promise.allSettled([request]);
    setUnderWay(false);
  }
  return [underWay, follow];
}
