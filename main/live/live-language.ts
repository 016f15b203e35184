/** The languages that live text follows, and whether the account's transcription language is one of them. */
import { language } from '../../catalogs/app-language.ts';

const LANGUAGES: readonly (readonly [code: string, name: string, ...twoLetterCodes: string[]])[] = [
  ['afr', 'Afrikaans', 'af'],
  ['amh', 'Amharic', 'am'],
  ['ara', 'Arabic', 'ar'],
  ['hye', 'Armenian', 'hy'],
  ['asm', 'Assamese', 'as'],
  ['ast', 'Asturian'],
  ['aze', 'Azerbaijani', 'az'],
  ['bel', 'Belarusian', 'be'],
  ['ben', 'Bengali', 'bn'],
  ['bos', 'Bosnian', 'bs'],
  ['bul', 'Bulgarian', 'bg'],
  ['mya', 'Burmese', 'my'],
  ['yue', 'Cantonese'],
  ['cat', 'Catalan', 'ca'],
  ['ceb', 'Cebuano'],
  ['nya', 'Chichewa', 'ny'],
  ['hrv', 'Croatian', 'hr'],
  ['ces', 'Czech', 'cs'],
  ['dan', 'Danish', 'da'],
  ['nld', 'Dutch', 'nl'],
  ['eng', 'English', 'en'],
  ['est', 'Estonian', 'et'],
  ['fil', 'Filipino', 'tl'],
  ['fin', 'Finnish', 'fi'],
  ['fra', 'French', 'fr'],
  ['ful', 'Fulah', 'ff'],
  ['glg', 'Galician', 'gl'],
  ['lug', 'Ganda', 'lg'],
  ['kat', 'Georgian', 'ka'],
  ['deu', 'German', 'de'],
  ['ell', 'Greek', 'el'],
  ['guj', 'Gujarati', 'gu'],
  ['hau', 'Hausa', 'ha'],
  ['heb', 'Hebrew', 'he', 'iw'],
  ['hin', 'Hindi', 'hi'],
  ['hun', 'Hungarian', 'hu'],
  ['isl', 'Icelandic', 'is'],
  ['ibo', 'Igbo', 'ig'],
  ['ind', 'Indonesian', 'id', 'in'],
  ['gle', 'Irish', 'ga'],
  ['ita', 'Italian', 'it'],
  ['jpn', 'Japanese', 'ja'],
  ['jav', 'Javanese', 'jv'],
  ['kea', 'Kabuverdianu'],
  ['kan', 'Kannada', 'kn'],
  ['kaz', 'Kazakh', 'kk'],
  ['khm', 'Khmer', 'km'],
  ['kor', 'Korean', 'ko'],
  ['kur', 'Kurdish', 'ku'],
  ['kir', 'Kyrgyz', 'ky'],
  ['lao', 'Lao', 'lo'],
  ['lav', 'Latvian', 'lv'],
  ['lin', 'Lingala', 'ln'],
  ['lit', 'Lithuanian', 'lt'],
  ['luo', 'Luo'],
  ['ltz', 'Luxembourgish', 'lb'],
  ['mkd', 'Macedonian', 'mk'],
  ['msa', 'Malay', 'ms'],
  ['mal', 'Malayalam', 'ml'],
  ['mlt', 'Maltese', 'mt'],
  ['zho', 'Mandarin Chinese', 'zh'],
  ['mri', 'Māori', 'mi'],
  ['mar', 'Marathi', 'mr'],
  ['mon', 'Mongolian', 'mn'],
  ['nep', 'Nepali', 'ne'],
  ['nso', 'Northern Sotho'],
  ['nor', 'Norwegian', 'no', 'nb', 'nn'],
  ['oci', 'Occitan', 'oc'],
  ['ori', 'Odia', 'or'],
  ['pus', 'Pashto', 'ps'],
  ['fas', 'Persian', 'fa'],
  ['pol', 'Polish', 'pl'],
  ['por', 'Portuguese', 'pt'],
  ['pan', 'Punjabi', 'pa'],
  ['ron', 'Romanian', 'ro'],
  ['rus', 'Russian', 'ru'],
  ['srp', 'Serbian', 'sr'],
  ['sna', 'Shona', 'sn'],
  ['snd', 'Sindhi', 'sd'],
  ['sin', 'Sinhala', 'si'],
  ['slk', 'Slovak', 'sk'],
  ['slv', 'Slovenian', 'sl'],
  ['som', 'Somali', 'so'],
  ['spa', 'Spanish', 'es'],
  ['swa', 'Swahili', 'sw'],
  ['swe', 'Swedish', 'sv'],
  ['tam', 'Tamil', 'ta'],
  ['tgk', 'Tajik', 'tg'],
  ['tel', 'Telugu', 'te'],
  ['tha', 'Thai', 'th'],
  ['tur', 'Turkish', 'tr'],
  ['ukr', 'Ukrainian', 'uk'],
  ['umb', 'Umbundu'],
  ['urd', 'Urdu', 'ur'],
  ['uzb', 'Uzbek', 'uz'],
  ['vie', 'Vietnamese', 'vi'],
  ['cym', 'Welsh', 'cy'],
  ['wol', 'Wolof', 'wo'],
  ['xho', 'Xhosa', 'xh'],
  ['yor', 'Yoruba', 'yo'],
  ['zul', 'Zulu', 'zu'],
];

const SCRIBE_LIVE_LANGUAGES = new Map(LANGUAGES.map(([code, name]) => [code, name]));
const TWO_LETTER = new Map(LANGUAGES.flatMap(([code, , ...short]) => short.map((each) => [each, code])));

export const LIVE_LANGUAGE_COUNT = SCRIBE_LIVE_LANGUAGES.size;

type LiveLanguageChoice =
  { kind: 'auto' } | { kind: 'set'; code: string; name: string } | { kind: 'unsupported' };

/** Without a code the service finds the language itself. The name is for people. */
export type LiveLanguageGate = { live: true; code?: string } | { live: false; name: string };

export function liveLanguage(setting: string | undefined): LiveLanguageGate {
  const choice = scribeLiveLanguage(setting);
  if (choice.kind === 'unsupported') return { live: false, name: languageName(setting?.trim() ?? '') };
  return choice.kind === 'set' ? { live: true, code: choice.code } : { live: true };
}

function scribeLiveLanguage(setting: string | undefined): LiveLanguageChoice {
  const [base] = (setting ?? '').trim().toLowerCase().split(/[-_]/);
  if (!base || base === 'auto') return { kind: 'auto' };
  const code = TWO_LETTER.get(base) ?? base;
  const name = SCRIBE_LIVE_LANGUAGES.get(code);
  return name ? { kind: 'set', code, name } : { kind: 'unsupported' };
}

/** The tag itself where no name is known, or where it is no tag at all. */
function languageName(tag: string): string {
  try {
    return new Intl.DisplayNames(language, { type: 'language', fallback: 'none' }).of(tag) ?? tag;
  } catch {
    return tag;
  }
}

/** The names of the languages as a window in that language lists them. Chromium doesn't know each in every language. */
export function liveLanguageNames(locale: string): string[] {
  if (locale.startsWith('en')) return [...SCRIBE_LIVE_LANGUAGES.values()].sort();
  const local = new Intl.DisplayNames(locale, { type: 'language', fallback: 'none' });
  const names = new Set(LANGUAGES.map(([code, english]) => local.of(code) ?? english));
  return [...names].sort(new Intl.Collator(locale).compare);
}
