/**
 * What stays of a dictation: its row in the history and its audio. Audio stays only beside a row by which it can be
 * found and deleted. A disk that fails is logged and holds up no dictation.
 */
import { isFiniteNumber } from '../../base/values/stored-values.ts';
import {
  countWords,
  type DictationEntry,
  type DictationStatus,
  UNDELIVERED,
} from '../history/dictation-entry.ts';
import { BYTES_PER_MS } from '../history/wav.ts';
import type { ControllerDeps } from './controller-deps.ts';
import type { DictationItem } from './dictation-item.ts';

export interface Outcome {
  status: DictationStatus;
  text: string;
  /** Keep the audio of a ring's dictation although the ring never vouched for it. */
  salvage?: boolean;
}

export type Keeping = ReturnType<typeof createKeeping>;

export function createKeeping({ prefs, audio, history, log }: ControllerDeps) {
  function attempt(what: string, step: () => void): boolean {
    try {
      step();
      return true;
    } catch (failure) {
      const code = failure instanceof Error && 'code' in failure ? failure.code : 'error';
      log(`[dictation] could not ${what} (${code})`);
      return false;
    }
  }

  const openAudio = (item: DictationItem) =>
    attempt('keep audio', () => {
      item.writer = audio.create(item.id);
    });

  const append = (item: DictationItem, pcm: Uint8Array) =>
    attempt('keep audio', () => item.writer?.write(pcm));

  function closeAudio(item: DictationItem): void {
    attempt('keep audio', () => item.writer?.close());
    item.writer = undefined;
  }

  function removeAudio(item: DictationItem): void {
    closeAudio(item);
    attempt('remove audio', () => audio.remove(item.id));
  }

  function retainsAudio(item: DictationItem, { status, salvage }: Outcome): boolean {
    if (item.audioBytes === 0 || status === 'cancelled') return false;
    if (salvage) return true;
    return (
      item.verified &&
      (status === 'failed' || status === 'saved' || (prefs().keepAudio && status !== 'empty'))
    );
  }

  /** Without a history, only what may have to be tried again is kept, and without its words. */
  function keptOf(entry: DictationEntry): DictationEntry | undefined {
    if (prefs().historyDays !== 0) return entry;
    return entry.audioPath && UNDELIVERED.includes(entry.status)
      ? { ...entry, raw: '', text: '', words: 0 }
      : undefined;
  }

  /** What the person deleted while it was being tried again doesn't come back. */
  function isGone(id: string): boolean {
    let gone = false;
    attempt('read the history', () => {
      gone = !history.get(id);
    });
    return gone;
  }

  function record(item: DictationItem, outcome: Outcome): DictationEntry {
    const audioPath = retainsAudio(item, outcome) ? audio.path(item.id) : null;
    const entry = { ...entryOf(item, outcome), audioPath };
    // An undone dictation is replayed too, but has no row yet.
    const retried = item.earlier?.status === 'cancelled' ? undefined : item.earlier;
    const isDeleted = retried && isGone(retried.id);
    // A retry that is called off or brings no text must not cost what was there.
    const isInVain = retried && !outcome.text && (retried.text || outcome.status === 'cancelled');
    if (isInVain && !isDeleted) return entry;

    const kept = isDeleted ? undefined : keptOf(entry);
    if (!kept?.audioPath) removeAudio(item);
    attempt('keep the history', () => {
      if (entry.status === 'inserted' || entry.status === 'copied') history.markUsed(entry.startedAt);
      if (kept) history.save(kept);
      else history.remove(entry.id);
    });
    return entry;
  }

  return { openAudio, append, closeAudio, removeAudio, record };
}

export const CANCELLED: Outcome = { status: 'cancelled', text: '' };

export function entryOf(item: DictationItem, { status, text }: Outcome): DictationEntry {
  const endedAt = item.now();
  const { id, source, trigger, earlier, focus, result } = item;
  return {
    id,
    startedAt: earlier?.startedAt ?? item.startedAt,
    endedAt,
    source,
    trigger,
    appBundleId: focus?.app?.bundleId ?? earlier?.appBundleId ?? null,
    appName: focus?.app?.name ?? earlier?.appName ?? null,
    raw: result?.raw ?? '',
    text,
    inserted: status === 'inserted',
    status,
    cleanup: result?.cleanup ?? item.cleanup,
    audioPath: null,
    durationMs: Math.round(item.audioBytes / BYTES_PER_MS),
    words: countWords(text),
    timings: timingsOf(item, endedAt),
  };
}

function timingsOf(item: DictationItem, endedAt: number): DictationEntry['timings'] {
  const span = (from?: number, to?: number) =>
    from === undefined || to === undefined ? undefined : to - from;
  const timings = Object.entries({
    pressToFirstFrameMs: span(item.startedAt, item.firstFrameAt),
    helperFirstFrameMs: item.helperFirstFrameMs,
    stopToResultMs: span(item.stoppedAt, item.resultAt),
    resultToPastedMs: span(item.resultAt, endedAt),
    audioMs: item.audioBytes / BYTES_PER_MS,
    ...item.result?.timings,
  });
  return Object.fromEntries(
    timings.flatMap(([step, ms]) => (isFiniteNumber(ms) ? [[step, Math.round(ms)]] : [])),
  );
}
