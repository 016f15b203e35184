import type { CardRow } from '../../../main/conversation/proposals/proposals.ts';

/** What a card tells its host of the proposal to show in the inspector. */
export interface OpenedProposal {
  cardEventId: string;
  row: CardRow;
  meeting: ProposalMeeting;
}

export interface ProposalMeeting {
  sessionId: string;
  title: string;
}
