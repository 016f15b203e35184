/** Lines that the user taps one after another, because somebody else said them. */
import type { Person } from '../../../main/library/people/person.ts';
import type { SpokenLine } from '../../../main/library/people/speakers.ts';
import type { Line } from '../transcript/lines.ts';

export interface LinePick {
  person: Person;
  fromSpeaker: number;
  /** The line that was moved already, and began it. */
  movedId: string;
  /** The event id of each picked line, with the speaker number that the user had given it before. */
  picked: ReadonlyMap<string, number | undefined>;
}

export function withToggled(pick: LinePick, { turn }: Line): LinePick {
  const { eventId, correction } = turn;
  if (eventId === undefined || eventId === pick.movedId) return pick;
  const picked = new Map(pick.picked);
  if (!picked.delete(eventId)) picked.set(eventId, correction);
  return { ...pick, picked };
}

export function isPicked({ movedId, picked }: LinePick, { turn }: Line): boolean {
  return turn.eventId !== undefined && (turn.eventId === movedId || picked.has(turn.eventId));
}

/** The lines among which the user picks. */
export function linesOfPick(lines: readonly Line[], pick: LinePick): Line[] {
  return lines.filter((line) => line.speaker === pick.fromSpeaker || isPicked(pick, line));
}

/** What is still to do once those of a pick have moved: lines may have been tapped meanwhile. */
export function leftAfter(moved: LinePick, now: LinePick | undefined): LinePick | undefined {
  if (now?.movedId !== moved.movedId) return now;
  const picked = new Map([...now.picked].filter(([eventId]) => !moved.picked.has(eventId)));
  return picked.size > 0 ? { ...now, picked } : undefined;
}

/** What gives each picked line back to whoever it was before. */
export function undoOf({ picked }: LinePick): SpokenLine[] {
  return [...picked].map(([eventId, correction]) => ({ eventId, speakerNo: correction ?? null }));
}
