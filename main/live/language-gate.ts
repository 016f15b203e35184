/** Whether live text follows the account's transcription language, known before a meeting so that Settings can say. */
import type { QuarroApi } from '../account/back-end/back-end-client.ts';
import { type Schedule, waitAtMost } from '../base/schedule.ts';
import { textOf } from '../base/values/stored-values.ts';
import { liveLanguage } from './live-language.ts';

/** Nobody can type notes before the language is known, and after a sleep an answer may take most of a minute. */
const ANSWER_MS = 3_000;

export interface LanguageGateDeps {
  apiFor: (owner: string) => Pick<QuarroApi, 'getUserSettings'>;
  accountId: () => Promise<string | undefined>;
  captureOn: () => boolean;
  onChange: () => void;
  schedule: Schedule;
}

export interface LanguageGate {
  /** The name of the account's language, where live text doesn't follow it. */
  liveTextUnavailable: () => string | undefined;
  noteLanguage: (language: string | undefined) => void;
  /** For a sign-out: the language was the account's. */
  forgetLanguage: () => void;
  readLanguage: (owner: string) => Promise<string | undefined>;
  /** It may have been changed on another device. Never fails. */
  refreshLanguage: () => Promise<void>;
}

export function createLanguageGate({
  apiFor,
  accountId,
  captureOn,
  onChange,
  schedule,
}: LanguageGateDeps): LanguageGate {
  let unavailable: string | undefined;
  /** A meeting may begin while nobody can be asked, which must not cost it its live text to the end. */
  let known: { owner: string; language: string | undefined } | undefined;

  function noteLanguage(language: string | undefined): void {
    known &&= { ...known, language };
    const gate = liveLanguage(language);
    const name = gate.live ? undefined : gate.name;
    if (name === unavailable) return;
    unavailable = name;
    onChange();
  }

  async function askFor(owner: string): Promise<string | undefined> {
    const language = textOf((await apiFor(owner).getUserSettings()).extras?.language);
    known = { owner, language };
    noteLanguage(language);
    return language;
  }

  async function readLanguage(owner: string): Promise<string | undefined> {
    const asked = askFor(owner);
    const isAnswered = await waitAtMost(schedule, ANSWER_MS, asked);
    if (known?.owner !== owner) return asked;
    return isAnswered ? asked.catch(() => known?.language) : known.language;
  }

  return {
    liveTextUnavailable: () => unavailable,
    noteLanguage,
    forgetLanguage() {
      known = undefined;
      noteLanguage(undefined);
    },
    readLanguage,
    async refreshLanguage() {
      const owner = captureOn() ? await accountId().catch(() => undefined) : undefined;
      if (owner) await readLanguage(owner).catch(() => undefined);
    },
  };
}
