/** The account's plan and settings. The back end keeps them, and no copy is kept here: every read asks. */
import type { QuarroApi } from '../../../account/back-end/back-end-client.ts';
import type { Now } from '../../../base/schedule.ts';
import { recordOf, textOf } from '../../../base/values/stored-values.ts';
import type { InstructionCard, Instructions, SettingsExits } from '../account-settings.ts';
import { transcriptionLanguageOf } from '../transcription-languages.ts';
import { createWriteChain, doubted, written } from '../write-chain.ts';
import { type AudioSettingsDeps, audioChoicesOf, createAudioSettings } from './audio.ts';
import { instructionsOf, rewriteChatInstructions } from './instructions.ts';
import { createMemory } from './memory.ts';
import { planSummaryOf } from './plan.ts';

export interface AccountDeps extends Pick<AudioSettingsDeps, 'store'> {
  api: QuarroApi;
  openExternal: (address: string) => Promise<void>;
  /** Where a plan is bought. */
  upgradeUrl: string;
  /**
   * A number that stands for the current session. Work begun under one value must not go on under
   * another.
   */
  generation: () => number;
  now: Now;
  onChange: () => void;
  onLanguageChange: (code: string) => void;
}

export type Account = ReturnType<typeof createAccount>;

/**
 * Instructions, language, consent, memory and audio share one write chain, so a write that reads
 * first cannot overlap another of them. Vocabulary requests go straight to the back end, as each
 * concerns a single word.
 */
export function createAccount(deps: AccountDeps) {
  const { api, generation, store, now } = deps;
  const chained = createWriteChain(api, generation, deps.onChange);

  async function managePlan(): Promise<boolean> {
    const { action, managementUrl } = await api.getBillingManagementUrl();
    // The upgrade address is our own, while the management address comes with the answer and is
    // opened only when it begins with https. Anything else opens nothing and gives false.
    if (action === 'purchase') await deps.openExternal(deps.upgradeUrl);
    else if (action === 'manage' && managementUrl?.startsWith('https://'))
      await deps.openExternal(managementUrl);
    else return false;
    return true;
  }

  async function exits(): Promise<SettingsExits> {
    const extras = await api.getSettingsExtras();
    // Text of nothing but spaces counts as no instructions.
    return { chatInstructions: instructionsOf(extras).chat.trim() !== '', ...audioChoicesOf(extras) };
  }

  const setInstructions = (card: InstructionCard, text: string) =>
    chained(async (stillCurrent) => {
      // The summary text is a field of its own and can be sent alone. The chat text sits in a
      // shared record, which has to be read and merged first.
      if (card === 'summary') await api.patchSettingsExtras({ summaryInstructions: text });
      else await rewriteChatInstructions(api, stillCurrent, () => text);
      return text;
    });

  const setLanguage = (code: string) =>
    chained(async (stillCurrent) => {
      await api.patchSettingsExtras({ language: code });
      // The session may have changed during the request. This throws then, so the listener never
      // hears the language of the previous user.
      stillCurrent();
      deps.onLanguageChange(code);
      return code;
    });

  const setConsent = (granted: boolean) =>
    chained(async () => {
      // A refusal carries no time. With consent, the time is taken when the write gets its turn,
      // not when it was asked for.
      const aiDataSharingConsent = granted
        ? { granted, grantedAt: new Date(now()).toISOString() }
        : { granted };
      await api.patchSettingsExtras({ aiDataSharingConsent });
      return granted;
    });

  return {
    plan: () => api.getBillingOverview().then(planSummaryOf),
    /** Answers whether a page opened for it. */
    managePlan,
    exits,
    vocabulary: {
      list: () => api.listVocabulary(),
      // `doubted` reports a change when the answer was lost, since the word may have been saved
      // all the same. A plain refusal reports none.
      add: (term: string) => written(doubted(api.addVocabularyTerm(term), deps.onChange)),
      rename: (termId: string, term: string) =>
        written(doubted(api.renameVocabularyTerm(termId, term), deps.onChange)),
      remove: (termId: string) => doubted(api.removeVocabularyTerm(termId), deps.onChange),
    },
    instructions: {
      get: (): Promise<Instructions> => api.getSettingsExtras().then(instructionsOf),
      set: (card: InstructionCard, text: string) => written(setInstructions(card, text)),
    },
    transcriptionLanguage: {
      get: async () => transcriptionLanguageOf(textOf((await api.getSettingsExtras()).language)),
      set: (code: string) => written(setLanguage(code)),
    },
    aiDataSharing: {
      // Only a stored `true` counts, so a missing or malformed record means no consent.
      get: async () => recordOf((await api.getSettingsExtras()).aiDataSharingConsent).granted === true,
      set: (granted: boolean) => written(setConsent(granted)),
    },
    memory: createMemory({ api, chained }),
    audio: createAudioSettings({ api, chained, generation, store }),
  };
}
