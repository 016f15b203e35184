import type { DictationHistoryRow } from '../dictation-history.ts';

export const DAY_MS = 86_400_000;
const AUDIO_KEEP_DAYS = 14;
export const AUDIO_KEEP_MS = AUDIO_KEEP_DAYS * DAY_MS;

/** A finished dictation as the history keeps it. */
export interface DictationEntry extends Omit<DictationHistoryRow, 'hasAudio' | 'audioUntil'> {
  appBundleId: string | null;
  appName: string | null;
  audioPath: string | null;
}

export type DictationStatus = DictationEntry['status'];

/** The statuses of dictations that gave no text: their audio is all that is left of the speech. */
export const UNDELIVERED: readonly DictationStatus[] = ['failed', 'saved', 'incomplete'];

/** A dictation as pages get it: the application that it went to, and where the audio lies, stay in the core. */
export function toRow({ appBundleId, appName, audioPath, ...shown }: DictationEntry): DictationHistoryRow {
  const hasAudio = audioPath !== null;
  return { ...shown, hasAudio, audioUntil: hasAudio ? shown.endedAt + AUDIO_KEEP_MS : null };
}

const UNSPACED_CHARACTER = /[\u3040-\u30ff\u3400-\u4dbf\u4e00-\u9fff\uac00-\ud7af]/g;

/** In Chinese, Japanese and Korean each character counts as a word. */
export function countWords(text: string): number {
  const characters = text.match(UNSPACED_CHARACTER)?.length ?? 0;
  const pieces = text.replace(UNSPACED_CHARACTER, ' ').split(/\s+/);
  return characters + pieces.filter((piece) => /[\p{L}\p{N}]/u.test(piece)).length;
}
