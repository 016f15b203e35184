/** What a new user is shown how to do, in this order. */
export const STORED_STEPS = ['ask', 'todo', 'meeting', 'meetingAsk', 'agent', 'handOff'] as const;
export type LearnStep = (typeof STORED_STEPS)[number];

export interface LearnState {
  introDone: boolean;
  done: LearnStep[];
  cardDismissed: boolean;
}
