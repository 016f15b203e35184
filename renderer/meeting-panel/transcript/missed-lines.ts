/** What was said while the open panel was out of sight. After two minutes away, its beginning is marked. */
import type { LivePanelLine } from '../../../main/live/live-meeting.ts';

const MISSED_AFTER_MS = 120_000;
const FEWEST_MINUTES = 2;

export interface MissedMark {
  /** The first line that wasn't seen. */
  missedFrom: string;
  span?: { first: number; last: number };
}

export function createMissedLines(start: number) {
  /** When the panel went out of sight; none while it is in sight. */
  let hiddenSince: number | undefined = start;
  let known = new Set<string>();
  let firstUnseen: LivePanelLine | undefined;

  return {
    isShown: () => hiddenSince === undefined,

    lines(lines: readonly LivePanelLine[]): void {
      if (hiddenSince !== undefined)
        firstUnseen ??= lines.find(({ id, partial }) => !partial && !known.has(id));
      known = new Set(lines.map(({ id }) => id));
    },

    leave(now: number): void {
      hiddenSince = now;
    },

    comeBack(lines: readonly LivePanelLine[], now: number): MissedMark | undefined {
      const unseen = now - (hiddenSince ?? now) >= MISSED_AFTER_MS ? firstUnseen : undefined;
      hiddenSince = undefined;
      firstUnseen = undefined;
      if (!unseen) return undefined;
      const [first, last] = [unseen.startAt, lines.findLast(({ partial }) => !partial)?.endAt];
      return {
        missedFrom: unseen.id,
        ...(first !== undefined && last !== undefined && { span: { first, last } }),
      };
    },
  };
}

export function missedMinutes({ span }: MissedMark): number | undefined {
  return span && Math.max(FEWEST_MINUTES, Math.round((span.last - span.first) / 60_000));
}
