export const APP_LANGUAGES = ['en-US', 'ja-JP', 'zh-TW'] as const;
export type AppLanguage = (typeof APP_LANGUAGES)[number];

/** Each language by its own name: these read the same whatever language is shown. */
export const LANGUAGE_NAMES: Record<AppLanguage, string> = {
  'en-US': 'English',
  'ja-JP': '日本語',
  'zh-TW': '繁體中文',
};

export function isAppLanguage(value: unknown): value is AppLanguage {
  return APP_LANGUAGES.some((language) => language === value);
}

export const LANGUAGE_CHOICES = ['system', ...APP_LANGUAGES] as const;
export type LanguageChoice = (typeof LANGUAGE_CHOICES)[number];

export function isLanguageChoice(value: unknown): value is LanguageChoice {
  return LANGUAGE_CHOICES.some((choice) => choice === value);
}

/** The language to show for a choice, given the system's preferred languages in their order. */
export function chosenAppLanguage(choice: LanguageChoice, systemLanguages: readonly string[]): AppLanguage {
  return choice === 'system' ? resolveAppLanguage(systemLanguages) : choice;
}

export function resolveAppLanguage(systemLanguages: readonly string[]): AppLanguage {
  for (const tag of systemLanguages) {
    const language = tag.split(/[-_]/)[0]?.toLowerCase();
    if (language === 'en') return 'en-US';
    if (language === 'ja') return 'ja-JP';
    if (language === 'zh' && isTraditionalChinese(tag)) return 'zh-TW';
  }
  return 'en-US';
}

/** A script decides alone; only a tag without one is judged by its region. */
export function isTraditionalChinese(tag: string): boolean {
  const [, ...subtags] = tag.split(/[-_]/);
  const script = subtags.find((subtag) => subtag.length === 4);
  if (script) return script.toLowerCase() === 'hant';
  const region = subtags.find((subtag) => subtag.length === 2);
  return region !== undefined && ['TW', 'HK', 'MO'].includes(region.toUpperCase());
}
