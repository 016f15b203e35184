import { createContext } from 'react';
import type { ColumnDivider } from './column-handle.tsx';

/** How the sidebar is drawn. It says nothing of widths, so that a drag draws none of it anew. */
export interface SidebarLayout {
  /** Only icons; with the conversations beside them where there is room. */
  rail?: { threads: boolean };
  folded: readonly string[];
  onFold: (fold: string) => void;
  onShowLabels: () => void;
}

export const SidebarLayoutContext = createContext<SidebarLayout | undefined>(undefined);

/** Moves the edge between a list and what is selected in it. */
export const ListDividerContext = createContext<ColumnDivider | undefined>(undefined);
