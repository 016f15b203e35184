import { useExpiring } from './use-expiring.ts';

export const PAGE_NOTICE_MS = 6000;

/** A short line that a page shows for a few seconds. One that isn't calm, as an error, stays. */
export function usePageNotice<Notice = string>(isCalm?: (notice: Notice) => boolean) {
  return useExpiring(PAGE_NOTICE_MS, isCalm);
}
