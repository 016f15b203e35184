import { useEffect, useId } from 'react';
import { writeDraft } from '../draft/draft-store.ts';
import { writePicks } from '../draft/strip-store.ts';
import { clearRecipients } from '../recipients/recipient-store.ts';

/** A composer that is given no key has one of its own, whose draft nobody could find once it is gone. */
export function useDraftKey(given: string | undefined): string {
  const own = useId();
  const isOwn = given === undefined;
  useEffect(() => {
    if (!isOwn) return;
    return () => {
      writeDraft(own, '');
      clearRecipients(own);
      writePicks(own, []);
    };
  }, [own, isOwn]);
  return given ?? own;
}
