import { instantOf } from '../../../main/base/values/instants.ts';
import { speakerLabel } from '../../../main/live/notes-merge.ts';
import { systemClock } from '../formats/date-fields.ts';
import { t } from '../translator.ts';

/** The time of day at some point of the meeting, in milliseconds from its start. */
export function clockAt(startedAt: string, ms: number): string {
  const start = instantOf(startedAt);
  return start === undefined ? '' : systemClock(start + ms);
}

/** Who speaks a line, in the window's language. */
export function whoLabel(who: string): string {
  return speakerLabel(who, t);
}
