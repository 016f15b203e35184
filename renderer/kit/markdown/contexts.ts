/** What the screen around a drawn text can do with it. What a screen doesn't offer, the text doesn't show. */
import { createContext } from 'react';
import type { PrStatuses } from '../../../main/conversation/threads/pull-request.ts';
import type { LiveLine } from '../../../main/live/live-meeting.ts';
import type { NamedOutput } from '../files/output-named.ts';
import type { PreviewBase } from './preview-images.ts';

/** Plays the recording from a moment, in milliseconds. */
export const SeekContext = createContext<((ms: number) => void) | undefined>(undefined);

export interface LiveCites {
  /** The first line of each minute, under its `clockKey`. */
  lines: ReadonlyMap<string, LiveLine>;
  show: (line: LiveLine) => void;
}

export const LiveCitesContext = createContext<LiveCites | undefined>(undefined);

export interface FileLinks {
  outputs: readonly NamedOutput[];
  open: (id: string) => void;
}

export const FileLinksContext = createContext<FileLinks | undefined>(undefined);

/** For the text of a Markdown file. */
export const PreviewBaseContext = createContext<PreviewBase | undefined>(undefined);

export const PrStatusContext = createContext<PrStatuses | undefined>(undefined);
