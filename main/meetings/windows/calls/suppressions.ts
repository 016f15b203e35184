/**
 * The calls that are not to be offered again: declined ones, and those whose meeting has ended. When such a program
 * comes back soon after, nobody can tell a new call from the old one, so notes don't start without a yes.
 */
import { GRACE_MS } from './call-activity.ts';

const AMBIGUITY_MS = 300_000;

interface Suppression {
  /** When its call stopped. */
  releasedAt?: number;
  askOnReturn: boolean;
  /** It has come back, and is offered as a question. */
  isBack?: boolean;
}

export function createSuppressions() {
  const suppressed = new Map<string, Suppression>();
  const needsConfirmation = (id: string) => suppressed.get(id)?.isBack === true;

  return {
    has: (id: string) => suppressed.has(id) && !needsConfirmation(id),
    needsConfirmation,

    suppress(id: string, releasedAt?: number): void {
      suppressed.set(id, { releasedAt, askOnReturn: false });
    },

    lift(id: string): void {
      suppressed.delete(id);
    },

    expire(now: number): void {
      for (const [id, { releasedAt = now }] of suppressed) {
        if (now - releasedAt > AMBIGUITY_MS) suppressed.delete(id);
      }
    },

    stopped(id: string, now: number): void {
      const suppression = suppressed.get(id);
      if (suppression) suppression.releasedAt = now;
    },

    returned(id: string, now: number): void {
      const suppression = suppressed.get(id);
      if (!suppression) return;
      const { askOnReturn, releasedAt = now } = suppression;
      if (askOnReturn || now - releasedAt > GRACE_MS) suppression.isBack = true;
      suppression.releasedAt = undefined;
    },

    slept(): void {
      for (const suppression of suppressed.values()) {
        suppression.askOnReturn = true;
        suppression.isBack = false;
      }
    },

    woke(now: number): void {
      for (const suppression of suppressed.values()) {
        // The program may have been heard again before the computer was quite awake.
        const isOn = suppression.isBack && suppression.releasedAt === undefined;
        if (!isOn) suppression.releasedAt = now;
      }
    },

    clear(): void {
      suppressed.clear();
    },
  };
}
