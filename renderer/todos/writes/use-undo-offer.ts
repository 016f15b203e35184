import { usePageNotice } from '../../kit/page/page-notice.ts';

/** The to-dos that were ticked off last, for as long as that can be taken back with one click. */
export function useUndoOffer() {
  const [ids, offer] = usePageNotice<readonly string[]>();
  return {
    ids,
    clear: () => offer(),
    make: (done: readonly string[]) => offer(done),

    /** They are open again. */
    takeOut(reopened: readonly string[]) {
      const left = ids?.filter((id) => !reopened.includes(id));
      if (left && left.length < (ids?.length ?? 0)) offer(left.length > 0 ? left : undefined);
    },
  };
}
