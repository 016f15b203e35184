import { useCallback, useEffect, useState } from 'react';

export const PAGE_NOTICE_MS = 6000;

/**
 * A short line that a page shows for a few seconds. One that isn't calm, as an error, stays until it is replaced or
 * taken away.
 */
export function usePageNotice<Notice = string>(
  isCalm: (notice: Notice) => boolean = () => true,
): [notice: Notice | undefined, setNotice: (notice?: Notice) => void] {
  // A record, since the same line said again is a new notice.
  const [held, setHeld] = useState<{ notice: Notice }>();
  const goes = held !== undefined && isCalm(held.notice);

  useEffect(() => {
    if (!held || !goes) return;
    const end = setTimeout(() => setHeld(undefined), PAGE_NOTICE_MS);
    return () => clearTimeout(end);
  }, [held, goes]);

  const setNotice = useCallback(
    (notice?: Notice) => setHeld(notice === undefined ? undefined : { notice }),
    [],
  );
  return [held?.notice, setNotice];
}
