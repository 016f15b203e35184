import { useCallback, useMemo, useState } from 'react';
import { useTellLate } from '../../kit/data/late-failures.ts';
import { useExpiring } from '../../kit/page/use-expiring.ts';
import { t } from '../../kit/translator.ts';

const UNDO_MS = 10_000;

export type OfferUndo = (message: string, undo: () => Promise<unknown>) => void;

export interface Attempts {
  /** The newest one to end in a failure did so after the newest one began. */
  failed: boolean;
  /** The failure has been read. */
  dismiss: () => void;
  /** Answers nothing where the work failed. */
  attempt: <Result>(work: () => Promise<Result>) => Promise<Result | undefined>;
  /** What can still be taken back. */
  offer?: { message: string };
  offerUndo: OfferUndo;
  undo: () => void;
}

/** Changes of who spoke: one that fails is said, one that succeeds can be taken back for a while. */
export function useAttempts(): Attempts {
  const [failed, setFailed] = useState(false);
  const tellLate = useTellLate();
  const [offer, setOffer] = useExpiring<{ message: string; undo: () => Promise<unknown> }>(UNDO_MS);

  const attempt = useCallback(
    async <Result>(work: () => Promise<Result>) => {
      setFailed(false);
      try {
        return await work();
      } catch {
        setFailed(true);
        tellLate(t('speakers.save-failed'));
        return undefined;
      }
    },
    [tellLate],
  );
  const offerUndo = useCallback<OfferUndo>((message, undo) => setOffer({ message, undo }), [setOffer]);

  return useMemo(
    () => ({
      failed,
      dismiss: () => setFailed(false),
      attempt,
      offer,
      offerUndo,
      undo() {
        setOffer(undefined);
        if (offer) attempt(offer.undo);
      },
    }),
    [failed, attempt, offer, setOffer, offerUndo],
  );
}
