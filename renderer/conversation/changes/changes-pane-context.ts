import { createContext, useContext } from 'react';
import type { ChangesTarget } from './changes-target.ts';

/** The pane in which a screen shows changes: the window's, or the conversation's own column. */
export interface ChangesPaneLink {
  open: (target: ChangesTarget) => void;
  /** What it shows now. */
  shown?: ChangesTarget;
}

export const ChangesPaneContext = createContext<ChangesPaneLink | undefined>(undefined);

export function useChangesPane(): ChangesPaneLink | undefined {
  return useContext(ChangesPaneContext);
}
