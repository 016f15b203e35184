/** Whether live text follows the account's transcription language, known before a meeting so that Settings can say. */
import type { QuarroApi } from '../account/back-end/back-end-client.ts';
import { textOf } from '../base/values/stored-values.ts';
import { liveLanguage } from './live-language.ts';

export interface LanguageGateDeps {
  apiFor: (owner: string) => Pick<QuarroApi, 'getUserSettings'>;
  accountId: () => Promise<string | undefined>;
  captureOn: () => boolean;
  onChange: () => void;
}

export interface LanguageGate {
  /** The English name of the account's language, where live text doesn't follow it. */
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

  async function readLanguage(owner: string): Promise<string | undefined> {
    try {
      const language = textOf((await apiFor(owner).getUserSettings()).extras?.language);
      known = { owner, language };
      noteLanguage(language);
      return language;
    } catch (failure) {
      if (known?.owner !== owner) throw failure;
      return known.language;
    }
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
