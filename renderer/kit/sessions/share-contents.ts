import type { SessionShareLink } from '../../../main/library/records/session-share.ts';
import { t } from '../translator.ts';

/** What somebody sees who opens a session's link. */
export function shareContents({ transcript, audio }: Pick<SessionShareLink, 'transcript' | 'audio'>): string {
  if (transcript && audio) return t('share.link.contents.all');
  if (transcript) return t('share.link.contents.transcript');
  return audio ? t('share.link.contents.audio') : t('share.link.contents.notes');
}

/** The link, at a moment of the recording if there is one. */
export function shareAddress(url: string, atMs?: number): string {
  return atMs === undefined ? url : `${url}?t=${Math.floor(atMs / 1000)}`;
}
