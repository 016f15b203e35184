import type { CarriedItem } from '../draft/carried-item.ts';

/** Whatever files can be attached to: a message, a to-do or a session. */
export interface FileTaker {
  /** Checks pasted or dropped files and adds what it can. Nobody waits for it. */
  add: (files: readonly File[]) => Promise<void>;
  /** Asks for files with the system's chooser. */
  pick: () => Promise<void>;
  /** Its files are on their way, and it takes no more. */
  sending: boolean;
  count: number;
  full: boolean;
  /** The most files, where that isn't a message's. */
  max?: number;
  maxBytes: number;
  /** Which files were not added, and why. */
  notes: readonly string[];
}

/** The files of one draft, as its composer sees them. */
export interface AttachController extends FileTaker {
  items: readonly CarriedItem[];
  /** Files that were pasted, dropped or chosen are still looked at, and not among the items yet. */
  looking: boolean;
  remove: (id: string) => void;
  /** Replaces the notes. */
  say: (lines: readonly string[]) => void;
  setSending: (sending: boolean) => void;
}
