/**
 * What the person might say next. Every window that shows a conversation asks for it, so the back end is asked once
 * for each turn, and a turn for which it had no idea stays without one.
 */
import type { AppLanguage } from '../../catalogs/languages.ts';
import type { SuggestionInput } from './next-message.ts';

const KEPT_TURNS = 64;

export interface NextMessageDeps {
  ask: (exchange: Omit<SuggestionInput, 'turnId'> & { language: AppLanguage }) => Promise<string | null>;
  language: () => AppLanguage;
  account: () => Promise<string | undefined>;
}

export function oncePerTurn({ ask, language, account }: NextMessageDeps) {
  /** The latest used stands last. An answer may still be on its way. */
  const answers = new Map<string, Promise<string | null>>();

  return async ({ turnId, ...exchange }: SuggestionInput): Promise<string | null> => {
    const owner = await account().catch(() => undefined);
    if (!owner) return null;
    const question = { ...exchange, language: language() };
    const key = JSON.stringify([owner, turnId, question.kind, question.language]);
    const answer = answers.get(key) ?? ask(question);
    answers.delete(key);
    answers.set(key, answer);
    for (const oldest of answers.keys()) {
      if (answers.size <= KEPT_TURNS) break;
      answers.delete(oldest);
    }
    return answer;
  };
}
