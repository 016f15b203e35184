/** The transcription languages as a window in its own language names them. */
import {
  MULTI_TRANSCRIPT_LANGUAGE_CODE as MULTI_LANGUAGE,
  TRANSCRIPTION_LANGUAGES,
  type TranscriptLanguage,
} from '../../../main/library/settings/transcription-languages.ts';
import { liveLanguage } from '../../../main/live/live-language.ts';
import { language, t } from '../../kit/translator.ts';

const LANGUAGES = new Map(TRANSCRIPTION_LANGUAGES.map((row) => [row.code, row]));
const names = new Intl.DisplayNames(language, { type: 'language', fallback: 'none' });

/** What the window's language calls a language; none where the platform has no name for it. */
export function localName(code: string): string | undefined {
  try {
    return names.of(code);
  } catch {
    return undefined;
  }
}

/** A language's own name, in the list, and where the choice is shown. */
export function labelOf(code: string): string {
  return code === MULTI_LANGUAGE
    ? t('settings.meetings.language.multi')
    : (LANGUAGES.get(code)?.displayName ?? code);
}

/** Within a sentence. */
export function nameOf(code: string): string {
  return localName(code) ?? LANGUAGES.get(code)?.displayNameEn ?? code;
}

/** Live text doesn't follow it. */
export function afterOnly(code: string): boolean {
  return !liveLanguage(code).live;
}

export function detailOf({ code, displayName, displayNameEn }: TranscriptLanguage): string {
  if (code === MULTI_LANGUAGE) return t('settings.meetings.language.multi-detail');
  const other = localName(code) ?? displayNameEn;
  return [other !== displayName && other, afterOnly(code) && t('settings.meetings.language.after-only')]
    .filter(Boolean)
    .join(' · ');
}

export function matches({ code, displayName, displayNameEn }: TranscriptLanguage, query: string): boolean {
  const searched = query.trim().toLocaleLowerCase(language);
  const local = code === MULTI_LANGUAGE ? undefined : localName(code);
  return [labelOf(code), displayName, displayNameEn, code, local].some((name) =>
    name?.toLocaleLowerCase(language).includes(searched),
  );
}
