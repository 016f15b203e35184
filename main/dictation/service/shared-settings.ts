/**
 * The dictation settings are this computer's, but four of them follow the account. A page shouldn't notice: it
 * reads one record and sends one change. Changes that reach the account go one behind the other, since each answer
 * of the account replaces all four.
 */
import { type AccountDictationSettings, accountPatch } from '../../account/dictation/account-settings.ts';
import { type Schedule, schedule as systemSchedule } from '../../base/schedule.ts';
import type { DictationPrefs } from '../dictation-prefs.ts';
import type { DictationSettings, PrefsChanged } from '../dictation-settings.ts';

/** For the account's own settings; what comes later shows at the next reading. */
const ACCOUNT_WAIT_MS = 1500;

/** The dictation settings that follow the account to its other computers. */
export interface DictationAccountSync {
  /** Never fails. */
  pull: () => Promise<void>;
  allowed: () => boolean;
  /** The number of the sign-in. */
  generation: () => number;
  push: (change: Partial<AccountDictationSettings>) => Promise<void>;
}

interface SharedSettingsDeps {
  dictation: {
    settings: () => DictationSettings;
    setPrefs: (change: Partial<DictationPrefs>) => PrefsChanged | Promise<PrefsChanged>;
  };
  general: { pauseShortcuts: (paused: boolean) => unknown };
  dictationAccountSync?: DictationAccountSync;
  schedule?: Schedule;
}

export function createSharedSettings({
  dictation,
  general,
  dictationAccountSync: account,
  schedule = systemSchedule,
}: SharedSettingsDeps) {
  let lastWrite: Promise<unknown> = Promise.resolve();

  async function getSettings(): Promise<DictationSettings> {
    if (account) await atMost(account.pull(), ACCOUNT_WAIT_MS, schedule);
    return dictation.settings();
  }

  async function setPrefs(change: Partial<DictationPrefs>): Promise<PrefsChanged> {
    general.pauseShortcuts(false);
    const shared = accountPatch(change);
    if (!account?.allowed() || Object.keys(shared).length === 0) return dictation.setPrefs(change);
    const generation = account.generation();
    return afterLastWrite(async () => {
      if (account.generation() !== generation) throw new Error('Dictation account changed');
      const { cleanup, languages, historyDays, keepAudio, ...own } = change;
      const changed = Object.keys(own).length > 0 ? await dictation.setPrefs(own) : undefined;
      if (changed?.problem) return changed;
      await account.push(shared);
      return { prefs: dictation.settings().prefs };
    });
  }

  function afterLastWrite<Answer>(write: () => Promise<Answer>): Promise<Answer> {
    const answer = lastWrite.then(write);
    lastWrite = answer.catch(() => undefined);
    return answer;
  }

  return { getSettings, setPrefs };
}

function atMost(work: Promise<void>, milliseconds: number, schedule: Schedule): Promise<void> {
  return new Promise((resolve) => {
    const timer = schedule(resolve, milliseconds);
    const done = () => {
      timer.cancel();
      resolve();
    };
    work.then(done, done);
  });
}
