import type { LearnState } from '../../shell/onboarding/learn-state.ts';
import { request } from './operation.ts';

export const learn = {
  /** None while nobody can tell; it then comes as an event. */
  get: request<() => LearnState | null>(0),
  finishIntro: request<() => void>(0),
  dismissCard: request<() => void>(0),
};
