/** How pages start and change the work that was proposed for a to-do. */
import type { Doer, ProposalMode, ProposalPlace } from '../../conversation/proposals/proposals.ts';

export const LINE_LISTS = ['done_when', 'needs_ok', 'limits'] as const;
export type LineList = (typeof LINE_LISTS)[number];

export interface ProposalEdit {
  by?: Doer;
  mode?: ProposalMode;
  where?: ProposalPlace;
  app?: string | null;
  task?: string;
  setLine?: { id: string; text: string };
  removeLines?: string[];
  addLine?: { id: string; list: LineList; text: string };
}

/** One proposal to start, named by its to-do or by the card that offers it. */
export type ProposalRow = { proposalId: string; rev: number; edits?: ProposalEdit[] } & (
  | { itemId: string; cardEventId?: undefined }
  | { cardEventId: string; itemId?: undefined }
);

export interface ProposalsStarted {
  started: { readonly proposalId: string; readonly [field: string]: unknown }[];
  refused: { proposalId: string; code: string; editCode?: string }[];
}
