/** The dictation settings that the account keeps, so that they follow it to its other computers. */
import { isRecord, oneOf } from '../../base/values/stored-values.ts';
import { isDictationLanguages } from './dictation-languages.ts';

export const CLEANUP_LEVELS = ['none', 'light', 'medium'] as const;
export type CleanupLevel = (typeof CLEANUP_LEVELS)[number];

export interface AccountDictationSettings {
  cleanup: CleanupLevel;
  languages: 'auto' | string[];
  /** For how many days texts are kept: -1 for ever, 0 not at all. */
  historyDays: number;
  keepAudio: boolean;
}

export const DICTATION_DEFAULTS: AccountDictationSettings = {
  cleanup: 'light',
  languages: 'auto',
  historyDays: 30,
  keepAudio: true,
};

const LONGEST_HISTORY_DAYS = 3650;

/** The dictation settings that follow the account, each with the test of its value. */
export const ACCOUNT_DICTATION_FIELDS = {
  cleanup: (value) => oneOf(CLEANUP_LEVELS, value) !== undefined,
  languages: isDictationLanguages,
  historyDays: isHistoryDays,
  keepAudio: (value) => typeof value === 'boolean',
} satisfies Record<keyof AccountDictationSettings, (value: unknown) => boolean>;

function isHistoryDays(value: unknown): boolean {
  return Number.isInteger(value) && Number(value) >= -1 && Number(value) <= LONGEST_HISTORY_DAYS;
}

export function isAccountDictationSettings(value: unknown): value is AccountDictationSettings {
  return (
    isRecord(value) && Object.entries(ACCOUNT_DICTATION_FIELDS).every(([field, test]) => test(value[field]))
  );
}

/** The fields of a record that the account keeps, as far as they are valid. */
export function accountPatch(value: unknown): Partial<AccountDictationSettings> {
  if (!isRecord(value)) return {};
  const kept = Object.entries(ACCOUNT_DICTATION_FIELDS).filter(
    ([field, test]) => Object.hasOwn(value, field) && test(value[field]),
  );
  return Object.fromEntries(kept.map(([field]) => [field, value[field]]));
}
