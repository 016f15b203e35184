import { createContext, useContext } from 'react';
import type { ChangesTarget } from './changes-target.ts';

/** The pane in which a screen shows changes: the window's, or the conversation's own column. */
export interface ColumnPane {
  open: (target: ChangesTarget) => void;
  /** What it shows now. */
  shown?: ChangesTarget;
}

export const ChangesPaneContext = createContext<ColumnPane | undefined>(undefined);

export function useChangesPane(): ColumnPane | undefined {
  return useContext(ChangesPaneContext);
}
