import type { AppLanguage } from '../../../catalogs/languages.ts';
import { RESOURCES } from '../../../catalogs/translator.ts';
import { mapOf, textOf } from '../../base/values/stored-values.ts';

/** The texts that the helper shows, by their ids, with their `locale`. */
export function helperWords(language: AppLanguage): Record<string, string> {
  return mapOf(RESOURCES[language]['meeting-helper'], textOf) ?? {};
}
