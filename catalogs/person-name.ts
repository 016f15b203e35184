import { UNSPACED } from '../main/base/values/unspaced.ts';
import type { AppLanguage } from './languages.ts';

const ALL_UNSPACED = new RegExp(`^[${UNSPACED}]+$`, 'u');

/** A person's name as it is said: Japanese and Chinese ones begin with the family's. */
export function personName(language: AppLanguage, firstName = '', lastName = ''): string {
  const names = [firstName.trim(), lastName.trim()].filter(Boolean);
  if (!names.every((name) => ALL_UNSPACED.test(name))) return names.join(' ');
  return names.reverse().join(language === 'zh-TW' ? '' : ' ');
}
