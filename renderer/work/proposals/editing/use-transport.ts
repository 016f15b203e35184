import { useLayoutEffect } from 'react';
import { useApi } from '../../../kit/api.tsx';
import type { HeldProposal } from '../rules/card-rows.ts';
import { editRefusalText } from '../rules/edit-rules.ts';
import { editLocally } from './local-proposals.ts';
import type { SheetController } from './sheet-controller.ts';

/** The edits of a to-do's proposal go to the back end; those of one that only a card carries stay in the page. */
export function useTransport(sheet: SheetController, { base, holder }: HeldProposal) {
  const { library } = useApi();
  useLayoutEffect(() => {
    sheet.setTransport((edit, rev = base.rev) => {
      // Outside edit mode no list tells the sheet of a newer revision, though the user has it before them.
      if (holder) return library.editProposal(holder.id, Math.max(rev, base.rev), edit);
      const result = editLocally(base, edit);
      if (!result.ok) throw new Error(editRefusalText(result.code));
      return undefined;
    });
  });
}
