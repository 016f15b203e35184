/** Why a word can't be one of the account's: checked here first, and once more by the back end. */
import type { Vocabulary } from '../../../main/library/settings/account-settings.ts';
import { t } from '../../kit/translator.ts';

const MOST_WORDS = 5;

export function refusalOf(text: string, { terms, maxTerms, maxTermLength }: Vocabulary, editing?: string) {
  const term = text.trim();
  if (term === '') return 'VOCABULARY_TERM_EMPTY';
  if ([...term].length > maxTermLength) return 'VOCABULARY_TERM_TOO_LONG';
  if (term.split(/\s+/).length > MOST_WORDS) return 'VOCABULARY_TERM_TOO_MANY_WORDS';
  if (/[<>{}[\]\\]/.test(term)) return 'VOCABULARY_TERM_UNSUPPORTED_CHARACTERS';
  const isKnown = terms.some((own) => own.id !== editing && own.term.toLowerCase() === term.toLowerCase());
  if (isKnown) return 'VOCABULARY_TERM_EXISTS';
  if (editing === undefined && terms.length >= maxTerms) return 'VOCABULARY_FULL';
}

/** What to say of a word that was refused, also for a code that is none of these, and for a word that never arrived. */
export function refusalCopy(code: string | undefined, { maxTerms, maxTermLength }: Vocabulary): string {
  switch (code) {
    case 'VOCABULARY_TERM_EMPTY':
      return t('vocabulary.errors.empty');
    case 'VOCABULARY_TERM_TOO_LONG':
      return t('vocabulary.errors.too-long', { max: maxTermLength });
    case 'VOCABULARY_TERM_TOO_MANY_WORDS':
      return t('vocabulary.errors.too-many-words');
    case 'VOCABULARY_TERM_UNSUPPORTED_CHARACTERS':
      return t('vocabulary.errors.unsupported-characters');
    case 'VOCABULARY_TERM_EXISTS':
      return t('vocabulary.errors.exists');
    case 'VOCABULARY_FULL':
      return t('vocabulary.errors.full', { max: maxTerms });
    default:
      return t('vocabulary.errors.save-unavailable');
  }
}
