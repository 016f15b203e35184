import { isRecord } from '../../base/values/stored-values.ts';
import type { LearnStep } from '../../shell/onboarding/learn-state.ts';
import { type Handlers, handle, type Later, type ServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Learn = typeof IpcInvoke.learn;

export interface LearnDeps {
  learn: ServiceOf<Learn> & Onboarding;
}

/** Marks a step as done once what it is about has worked, for the account that began it. */
export interface Onboarding {
  after: <Answer>(
    step: LearnStep | undefined,
    pending: Promise<Answer>,
    holds?: (answer: Answer) => boolean,
  ) => Promise<Answer>;
}

export function learnHandlers({ learn }: LearnDeps): Handlers<Learn> {
  return {
    get: handle(() => learn.get()),
    finishIntro: handle(() => learn.finishIntro()),
    dismissCard: handle(() => learn.dismissCard()),
  };
}

export function ticked<Answer>(
  learn: Onboarding,
  step: LearnStep | undefined,
  pending: Later<Answer>,
  holds?: (answer: Answer) => boolean,
): Promise<Answer> {
  return learn.after(step, Promise.resolve(pending), holds);
}

/** A start can also answer that it needs something first. */
export function started(answer: unknown): boolean {
  return isRecord(answer) && 'sessionId' in answer;
}
