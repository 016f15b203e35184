/**
 * A dictation gets its row when it ends, so a crash or a full disk leaves its audio without one: speech that nobody
 * can find, try again or delete. It is given the row of a failed dictation, which is kept also where texts aren't.
 */
import type { DictationPrefs } from '../dictation-prefs.ts';
import { type AudioStore, LONG_AGO } from './audio-store.ts';
import type { DictationHistory } from './history.ts';
import { BYTES_PER_MS } from './wav.ts';

/** Gives speech without a row one, and deletes what is left of the others. Only while no dictation is under way. */
export function settleStrayAudio(
  history: Pick<DictationHistory, 'get' | 'save'>,
  audio: AudioStore,
  { cleanup }: Pick<DictationPrefs, 'cleanup'>,
): void {
  for (const id of audio.ids()) {
    const row = history.get(id);
    if (row?.audioPath) continue;
    const { bytes, lastWrittenAt } = audio.measure(id);
    if (row || bytes === 0 || lastWrittenAt === LONG_AGO) {
      audio.remove(id);
      continue;
    }
    const durationMs = Math.round(bytes / BYTES_PER_MS);
    history.save({
      id,
      startedAt: lastWrittenAt - durationMs,
      endedAt: lastWrittenAt,
      // How it was begun is not known any more.
      source: 'mic',
      trigger: 'handsfree',
      appBundleId: null,
      appName: null,
      raw: '',
      text: '',
      inserted: false,
      status: 'failed',
      cleanup,
      audioPath: audio.path(id),
      durationMs,
      words: 0,
      timings: {},
    });
  }
}
