/**
 * How far a person has come with the first steps, as it is kept here and with the account. Both copies only grow:
 * what was done once, on whichever device, stays done.
 */
import { flagOf, mapOf, present, recordOf } from '../../base/values/stored-values.ts';
import { type LearnState, STORED_STEPS } from './learn-state.ts';

export interface LearnProgress {
  introDone?: true;
  /** May hold steps of other versions, which are kept and not shown. */
  done?: { readonly [step: string]: true };
  cardDismissed?: true;
}

export function learnProgress(stored: unknown): LearnProgress {
  const { introDone, done, cardDismissed } = recordOf(stored);
  return present<LearnProgress>({
    introDone: flagOf(introDone),
    done: mapOf(done, flagOf),
    cardDismissed: flagOf(cardDismissed),
  });
}

export function union(one: LearnProgress, other: LearnProgress): LearnProgress {
  const done = { ...one.done, ...other.done };
  return { ...one, ...other, ...(Object.keys(done).length > 0 && { done }) };
}

/** What of `extra` the base lacks, as far as this version knows it; nothing when it has all. */
export function missing(base: LearnProgress, extra: LearnProgress): LearnProgress | undefined {
  const steps = learnDesktopState(extra).done.filter((step) => !base.done?.[step]);
  const lacking = present<LearnProgress>({
    introDone: base.introDone ? undefined : extra.introDone,
    done: steps.length > 0 ? Object.fromEntries(steps.map((step) => [step, true])) : undefined,
    cardDismissed: base.cardDismissed ? undefined : extra.cardDismissed,
  });
  return Object.keys(lacking).length > 0 ? lacking : undefined;
}

export function learnDesktopState({ introDone, done, cardDismissed }: LearnProgress): LearnState {
  return {
    introDone: introDone === true,
    done: STORED_STEPS.filter((step) => done?.[step]),
    cardDismissed: cardDismissed === true,
  };
}
