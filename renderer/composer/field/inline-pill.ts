import type { ReactNode } from 'react';
import { MENTION, MENTION_MARK, type PillMark, pillMark } from '../draft/pill-marks.ts';

/** A recipient or an item, as it stands among the words of a draft. */
export interface InlinePill {
  id: string;
  /** Tells it from others where sets of pills are compared. */
  key: string;
  label: string;
  content: ReactNode;
  /** Its mark left the text. */
  remove: () => void;
  /** Undo or redo brought it back. */
  restore: () => void;
  /** Names its × button; without one it has none. */
  removeLabel?: string;
}

export function markOf(pillId: string): PillMark {
  return pillId === MENTION ? MENTION_MARK : pillMark(pillId);
}
