import { instantOf } from '../../../main/base/values/instants.ts';
import { dotted } from '../../../main/base/values/text.ts';
import type { LibrarySession } from '../../../main/library/records/library-session.ts';
import { weekdayMonthDayYear } from '../formats/date-fields.ts';
import { formatDuration, formatTime } from '../formats/time.ts';

/** When a session was, and how long. */
export function sessionWhen({ createdAt, durationMillis }: LibrarySession): string {
  const created = instantOf(createdAt);
  const day = created === undefined ? '' : weekdayMonthDayYear(created);
  return dotted(day, formatTime(createdAt), formatDuration(durationMillis));
}
