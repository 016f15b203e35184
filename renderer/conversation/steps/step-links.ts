import { createContext } from 'react';
import type { StepFile } from '../../../main/conversation/steps/reply-step.ts';
import type { MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import type { OnUndo } from './undo-store.ts';

/** Takes a path inside the shared folder. */
export type OnOpenFile = (path: string) => Promise<unknown>;

/** The conversation whose files can be opened. Without an id, all of its files are asked for. */
export interface OutputsLink {
  sessionId: string;
  onOpen: (outputId?: string) => void;
}

export interface ThumbsLink {
  sessionId: string;
  onOpen: (file: StepFile) => void;
}

/** What the rows of one turn can do, and whose they are. It keeps its identity, so no row is drawn again for it. */
export interface StepLinks {
  onUndo?: OnUndo;
  onOpenFile?: OnOpenFile;
  outputs?: OutputsLink;
  thumbs?: ThumbsLink;
  you?: { sessionId?: string; provider: MarkedProvider };
}

export const StepLinksContext = createContext<StepLinks>({});
