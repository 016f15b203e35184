/** Where the person is in one meeting: on which tab, whether on the newest line, and what they haven't seen. */
import type { Now } from '../../../main/base/schedule.ts';
import type { LivePanelLine } from '../../../main/live/live-meeting.ts';
import { createStore } from '../../kit/data/store.ts';
import { createMissedLines, type MissedMark } from './missed-lines.ts';

export type Tab = 'transcript' | 'notes';

export interface PauseMark {
  /** None for a pause before the first line. */
  afterLineId: string | undefined;
  seconds: number;
}

export interface ReaderView {
  tab: Tab;
  /** The lines that there were when the reader left the newest one. None while the view follows it. */
  seenAbove?: ReadonlySet<string>;
  /** Those that there were when the notes were opened. */
  seenOnNotes?: ReadonlySet<string>;
  missed?: MissedMark;
  pauses: readonly PauseMark[];
  /** Lines that were sent to the notes from here. */
  added: ReadonlySet<string>;
}

export const AT_THE_START: ReaderView = { tab: 'transcript', pauses: [], added: new Set() };

export type Reader = ReturnType<typeof createReader>;

export function createReader(now: Now) {
  const view = createStore(AT_THE_START);
  const away = createMissedLines(now());
  let lines: readonly LivePanelLine[] = [];

  const change = (fields: Partial<ReaderView>) => view.set({ ...view.get(), ...fields });
  const finalLines = () => lines.flatMap(({ id, partial }) => (partial ? [] : id));
  const seenSoFar = (seen: ReadonlySet<string> | undefined) => seen ?? new Set(finalLines());
  const isFollowing = () => view.get().seenAbove === undefined;

  return {
    view,
    isFollowing,
    isOnNewest: () => view.get().tab === 'transcript' && isFollowing() && !view.get().missed,

    lines(newest: readonly LivePanelLine[]): void {
      lines = newest;
      away.lines(newest);
    },

    /** The open panel is in sight, or isn't. Coming back to missed lines begins at the first of them. */
    setShown(isShown: boolean): void {
      if (isShown === away.isShown()) return;
      if (!isShown) away.leave(now());
      const missed = isShown ? away.comeBack(lines, now()) : undefined;
      change(missed ? { missed, seenAbove: seenSoFar(view.get().seenAbove) } : { missed });
    },

    showTab(tab: Tab): void {
      change({ tab, seenOnNotes: tab === 'notes' ? seenSoFar(view.get().seenOnNotes) : undefined });
    },

    leaveNewest(): void {
      if (isFollowing()) change({ seenAbove: new Set(finalLines()) });
    },

    toNewest(): void {
      if (!isFollowing() || view.get().missed) change({ seenAbove: undefined, missed: undefined });
    },

    caughtUp: () => change({ missed: undefined }),
    markAdded: (lineId: string) => change({ added: new Set(view.get().added).add(lineId) }),
    markPause(seconds: number): void {
      change({ pauses: [...view.get().pauses, { afterLineId: finalLines().at(-1), seconds }] });
    },
  };
}

export function countNew(lines: readonly LivePanelLine[], seen: ReadonlySet<string> | undefined): number {
  return seen ? lines.filter(({ id, partial }) => !partial && !seen.has(id)).length : 0;
}
