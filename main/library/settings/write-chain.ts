/**
 * Settings are written one after another, each for the sign-in under which it was asked: a write that has waited, or
 * that builds on what it read, must never land in the account of whoever signed in meanwhile.
 */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { outcomeUnknown, QuarroApiError } from '../../account/back-end/quarro-api-error.ts';
import { StaleSessionError } from '../../account/sign-in/sign-in-errors.ts';
import { oneAtATime } from '../../base/one-at-a-time.ts';
import type { WriteResult } from '../records/write-result.ts';

/** Fails once the sign-in has changed. A write calls it after each read that it depends on. */
export type StillCurrent = () => void;

export type Chained = <Answer>(
  write: (stillCurrent: StillCurrent) => Promise<Answer>,
  askedUnder?: number,
) => Promise<Answer>;

export function createWriteChain(
  { counted }: Pick<QuarroApi, 'counted'>,
  generation: () => number,
  onChange: () => void,
): Chained {
  const inTurn = oneAtATime();
  return (write, askedUnder = generation()) => {
    const stillCurrent = () => {
      if (generation() !== askedUnder) throw new StaleSessionError();
    };
    const written = inTurn(async () => {
      stillCurrent();
      return announced(write(stillCurrent), onChange);
    });
    return counted(written);
  };
}

/** Tells of a write that took effect, and of one that may have. */
export async function announced<Answer>(write: Promise<Answer>, announce: () => void): Promise<Answer> {
  const answer = await doubted(write, announce);
  announce();
  return answer;
}

/** Tells of a write that may have taken effect although it failed: what holds then is only found out by reading it. */
export async function doubted<Answer>(write: Promise<Answer>, announce: () => void): Promise<Answer> {
  try {
    return await write;
  } catch (failure) {
    if (outcomeUnknown(failure)) announce();
    throw failure;
  }
}

/** Waits for writes whose refusal the pages explain. */
export async function written<Value>(write: Promise<Value>): Promise<WriteResult<Value>> {
  try {
    return { ok: true, value: await write };
  } catch (failure) {
    const code =
      failure instanceof QuarroApiError ? failure.code || `HTTP_${failure.shownStatus}` : 'unavailable';
    return { ok: false, code };
  }
}
