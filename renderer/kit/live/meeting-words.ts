import { clockAt as clockIn, speakerLabel } from '../../../main/live/notes-merge.ts';
import { language, t } from '../translator.ts';

/** The time of day at some point of the meeting, in milliseconds from its start. */
export function clockAt(startedAt: string, ms: number): string {
  return clockIn(startedAt, ms, language);
}

/** Who speaks a line, in the window's language. */
export function whoLabel(who: string): string {
  return speakerLabel(who, t);
}
