import type { ReactNode } from 'react';

/** A part of what the bell shows. */
export interface BellSection {
  id: string;
  /** It has something that the user hasn't seen. */
  news: boolean;
  /** Its rows, in the popover that they can close. */
  content: (close: () => void) => ReactNode;
  /** What it has opened over the window. */
  layer?: ReactNode;
}
