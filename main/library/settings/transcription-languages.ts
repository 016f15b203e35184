/**
 * The languages in which recordings are transcribed. The choice is the account's, so the codes are the back end's,
 * and the phone offers the same list.
 */
import { compareTexts } from '../../base/values/text.ts';

/** For speech in several languages. */
export const MULTI_TRANSCRIPT_LANGUAGE_CODE = 'auto';

/**
 * One language as the lists hold it. The entries are built from `ROWS`, so a new language is added
 * there and nowhere else.
 */
export interface TranscriptLanguage {
  /** In English, as the list names it. */
  language: string;
  /** In the language itself. */
  displayName: string;
  /**
   * The name by which the offered list is sorted. It equals `language` except for 'fil', where
   * `language` reads 'Filipino / Tagalog' and this stays 'Filipino'.
   */
  displayNameEn: string;
  /**
   * Compared as exact text. Some codes have two letters and some three, such as 'lug', so nothing
   * may count on the length.
   */
  code: string;
}

/**
 * The order of the rows is not the order on offer, which is sorted further down. A row without a
 * third entry uses its English name as its own name too. The first row has to carry the constant,
 * because `isMulti` finds it by that code and not by its place.
 */
const ROWS: readonly (readonly [code: string, displayNameEn: string, displayName?: string])[] = [
  [MULTI_TRANSCRIPT_LANGUAGE_CODE, 'Multi-language'],
  ['af', 'Afrikaans'],
  ['sq', 'Albanian', 'Shqip'],
  ['am', 'Amharic', 'አማርኛ'],
  ['ar', 'Arabic', 'العربية'],
  ['hy', 'Armenian', 'Հայերեն'],
  ['as', 'Assamese', 'অসমীয়া'],
  ['ast', 'Asturian', 'Asturianu'],
  ['az', 'Azerbaijani', 'Azərbaycanca'],
  ['eu', 'Basque', 'Euskara'],
  ['be', 'Belarusian', 'Беларуская'],
  ['bn', 'Bengali', 'বাংলা'],
  ['bs', 'Bosnian', 'Bosanski'],
  ['bg', 'Bulgarian', 'Български'],
  ['my', 'Burmese', 'မြန်မာ'],
  ['zh', 'Chinese', '中文'],
  ['yue', 'Cantonese', '粵語'],
  ['ca', 'Catalan', 'Català'],
  ['ceb', 'Cebuano'],
  ['ny', 'Chichewa'],
  ['hr', 'Croatian', 'Hrvatski'],
  ['cs', 'Czech', 'Čeština'],
  ['da', 'Danish', 'Dansk'],
  ['nl', 'Dutch', 'Nederlands'],
  ['en', 'English'],
  ['et', 'Estonian', 'Eesti'],
  ['fil', 'Filipino'],
  ['fi', 'Finnish', 'Suomi'],
  ['fr', 'French', 'Français'],
  ['ful', 'Fulah', 'Fulfulde'],
  ['gl', 'Galician', 'Galego'],
  ['lug', 'Ganda', 'Luganda'],
  ['ka', 'Georgian', 'ქართული'],
  ['de', 'German', 'Deutsch'],
  ['el', 'Greek', 'Ελληνικά'],
  ['gu', 'Gujarati', 'ગુજરાતી'],
  ['hau', 'Hausa'],
  ['he', 'Hebrew', 'עברית'],
  ['hi', 'Hindi', 'हिन्दी'],
  ['hu', 'Hungarian', 'Magyar'],
  ['is', 'Icelandic', 'Íslenska'],
  ['ibo', 'Igbo'],
  ['id', 'Indonesian', 'Bahasa Indonesia'],
  ['ga', 'Irish', 'Gaeilge'],
  ['it', 'Italian', 'Italiano'],
  ['ja', 'Japanese', '日本語'],
  ['jv', 'Javanese', 'Basa Jawa'],
  ['kea', 'Kabuverdianu'],
  ['kn', 'Kannada', 'ಕನ್ನಡ'],
  ['kk', 'Kazakh', 'Қазақша'],
  ['km', 'Khmer', 'ខ្មែរ'],
  ['ko', 'Korean', '한국어'],
  ['kur', 'Kurdish', 'Kurdî'],
  ['ky', 'Kyrgyz', 'Кыргызча'],
  ['lo', 'Lao', 'ລາວ'],
  ['lv', 'Latvian', 'Latviešu'],
  ['lin', 'Lingala', 'Lingála'],
  ['lt', 'Lithuanian', 'Lietuvių'],
  ['luo', 'Luo', 'Dholuo'],
  ['ltz', 'Luxembourgish', 'Lëtzebuergesch'],
  ['mk', 'Macedonian', 'Македонски'],
  ['ms', 'Malay', 'Bahasa Melayu'],
  ['ml', 'Malayalam', 'മലയാളം'],
  ['mt', 'Maltese', 'Malti'],
  ['mi', 'Maori', 'Māori'],
  ['mr', 'Marathi', 'मराठी'],
  ['mn', 'Mongolian', 'Монгол'],
  ['ne', 'Nepali', 'नेपाली'],
  ['nso', 'Northern Sotho', 'Sesotho sa Leboa'],
  ['no', 'Norwegian', 'Norsk'],
  ['oci', 'Occitan'],
  ['or', 'Odia', 'ଓଡ଼ିଆ'],
  ['ps', 'Pashto', 'پښتو'],
  ['fa', 'Persian', 'فارسی'],
  ['pl', 'Polish', 'Polski'],
  ['pt', 'Portuguese', 'Português'],
  ['pa', 'Punjabi', 'ਪੰਜਾਬੀ'],
  ['ro', 'Romanian', 'Română'],
  ['ru', 'Russian', 'Русский'],
  ['sr', 'Serbian', 'Српски'],
  ['sna', 'Shona', 'chiShona'],
  ['snd', 'Sindhi', 'سنڌي'],
  ['sk', 'Slovak', 'Slovenčina'],
  ['sl', 'Slovenian', 'Slovenščina'],
  ['so', 'Somali', 'Soomaali'],
  ['es', 'Spanish', 'Español'],
  ['sw', 'Swahili', 'Kiswahili'],
  ['sv', 'Swedish', 'Svenska'],
  ['tgk', 'Tajik', 'Тоҷикӣ'],
  ['ta', 'Tamil', 'தமிழ்'],
  ['te', 'Telugu', 'తెలుగు'],
  ['th', 'Thai', 'ไทย'],
  ['tr', 'Turkish', 'Türkçe'],
  ['uk', 'Ukrainian', 'Українська'],
  ['umb', 'Umbundu'],
  ['ur', 'Urdu', 'اردو'],
  ['uz', 'Uzbek', 'Oʻzbekcha'],
  ['vi', 'Vietnamese', 'Tiếng Việt'],
  ['cy', 'Welsh', 'Cymraeg'],
  ['wol', 'Wolof'],
  ['xho', 'Xhosa', 'isiXhosa'],
  ['zu', 'Zulu', 'isiZulu'],
];

/**
 * Keeps the order of `ROWS`. The default in the parameter fills in a missing own name: ['af',
 * 'Afrikaans'] becomes an entry with 'Afrikaans' in all three names, while ['sq', 'Albanian',
 * 'Shqip'] keeps 'Shqip' as `displayName`.
 */
export const TRANSCRIPT_LANGUAGE_MODES: readonly TranscriptLanguage[] = ROWS.map(
  ([code, displayNameEn, displayName = displayNameEn]) => ({
    language: code === 'fil' ? 'Filipino / Tagalog' : displayNameEn,
    displayName,
    displayNameEn,
    code,
  }),
);

/**
 * Splits the list in two: the offered list takes the rows that pass, then sorts those that do not,
 * so no row is lost or doubled. As `filter` makes a new array, that sort leaves
 * `TRANSCRIPT_LANGUAGE_MODES` in its own order.
 */
function isMulti({ code }: TranscriptLanguage): boolean {
  return code === MULTI_TRANSCRIPT_LANGUAGE_CODE;
}

/** As offered: several languages first, then by English name. */
export const TRANSCRIPTION_LANGUAGES: readonly TranscriptLanguage[] = [
  ...TRANSCRIPT_LANGUAGE_MODES.filter(isMulti),
  ...TRANSCRIPT_LANGUAGE_MODES.filter((row) => !isMulti(row)).sort((one, other) =>
    compareTexts(one.displayNameEn, other.displayNameEn),
  ),
];

/**
 * In the order of `TRANSCRIPTION_LANGUAGES`, so an index means the same language in both, and
 * 'auto' comes first.
 */
export const TRANSCRIPTION_LANGUAGE_CODES: readonly string[] = TRANSCRIPTION_LANGUAGES.map(
  ({ code }) => code,
);

/** What earlier clients stored. */
const LEGACY_TRANSCRIPT_LANGUAGE_CODE_MAP = new Map([
  ['en-US', 'en'],
  ['en-GB', 'en'],
  ['es-ES', 'es'],
  ['es-MX', 'es'],
  ['fr-FR', 'fr'],
  ['de-DE', 'de'],
  ['it-IT', 'it'],
  ['pt-BR', 'pt'],
  ['pt-PT', 'pt'],
  ['ja-JP', 'ja'],
  ['ko-KR', 'ko'],
  ['zh-CN', 'zh'],
  ['zh-TW', 'zh'],
  ['ru-RU', 'ru'],
  ['ar-SA', 'ar'],
  ['hi-IN', 'hi'],
  ['nl-NL', 'nl'],
  ['pl-PL', 'pl'],
  ['tr-TR', 'tr'],
  ['sv-SE', 'sv'],
]);

/**
 * Looks for an exact match: 'pt-BR' becomes 'pt', whereas a regional code that the map lacks, such
 * as 'en-AU', comes back unchanged. A missing or empty code gives undefined, which leaves the
 * choice of a default to the caller.
 */
export function normalizeTranscriptLanguageCode(code: string | undefined): string | undefined {
  return code ? (LEGACY_TRANSCRIPT_LANGUAGE_CODE_MAP.get(code) ?? code) : undefined;
}

/** A code that is in no list stays: a newer client may have set it. */
export function transcriptionLanguageOf(setting: string | undefined): string {
  // Only a missing or empty setting falls back to 'auto'. As 'xx' comes out as 'xx', a caller must
  // not expect to find the result in `TRANSCRIPTION_LANGUAGE_CODES`.
  return normalizeTranscriptLanguageCode(setting) ?? MULTI_TRANSCRIPT_LANGUAGE_CODE;
}
