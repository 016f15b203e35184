import { useEffect, useState } from 'react';

const OFFERED_MS = 6000;

/** The to-dos that were ticked off last, for as long as that can be taken back with one click. */
export function useUndoOffer() {
  // A record, since the same to-do may be ticked off again.
  const [offer, setOffer] = useState<{ ids: readonly string[] }>();

  useEffect(() => {
    if (!offer) return;
    const end = setTimeout(() => setOffer(undefined), OFFERED_MS);
    return () => clearTimeout(end);
  }, [offer]);

  return {
    ids: offer?.ids,
    clear: () => setOffer(undefined),
    make: (ids: readonly string[]) => setOffer({ ids }),

    /** They are open again. */
    takeOut(ids: readonly string[]) {
      setOffer((last) => {
        const left = last?.ids.filter((id) => !ids.includes(id));
        if (!last || !left || left.length === last.ids.length) return last;
        return left.length > 0 ? { ids: left } : undefined;
      });
    },
  };
}
