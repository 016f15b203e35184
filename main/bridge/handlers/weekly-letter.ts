import { boundedString, flag } from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type WeeklyLetter = typeof IpcInvoke.weeklyLetter;
type Operations = ServiceOf<WeeklyLetter>;

export interface WeeklyLetterDeps {
  weeklyLetter: { getWeeklyLetter: Operations['get']; setWeeklyLetter: Operations['set'] };
}

export function weeklyLetterHandlers({ weeklyLetter }: WeeklyLetterDeps): Handlers<WeeklyLetter> {
  return {
    get: handle(() => weeklyLetter.getWeeklyLetter()),
    set: handle((enabled, timezone) =>
      weeklyLetter.setWeeklyLetter(flag(enabled, 'state'), boundedString(timezone, 100, 'timezone')),
    ),
  };
}
