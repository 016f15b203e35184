import type { WeeklyLetter } from '../../library/settings/account-settings.ts';
import { request } from './operation.ts';

export const weeklyLetter = {
  get: request<() => WeeklyLetter>(0),
  set: request<(enabled: boolean, timezone: string) => WeeklyLetter>(2),
};
