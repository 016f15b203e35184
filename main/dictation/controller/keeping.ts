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
import { type DictationItem, type HeardAudio, savedBytes } from './dictation-item.ts';

export interface Outcome {
  status: DictationStatus;
  text: string;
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

  /** What a full disk doesn't take waits in memory, and is tried once more when the audio is complete. */
  function append({ writer, unsaved }: DictationItem, pcm: Uint8Array): void {
    if (unsaved.length > 0 || !attempt('keep audio', () => writer?.write(pcm))) unsaved.push(pcm);
  }

  function closeAudio(item: DictationItem): void {
    const { writer, unsaved } = item;
    if (!writer) return;
    if (unsaved.length > 0 && attempt('keep audio', () => writer.write(Buffer.concat(unsaved)))) {
      item.unsaved = [];
    }
    attempt('keep audio', writer.close);
    item.writer = undefined;
  }

  /** All that was heard, on the disk or not; nothing where only a part of it can be had. */
  function readAudio(id: string, heard: HeardAudio): Uint8Array {
    const saved = savedBytes(heard) > 0 ? audio.read(id) : new Uint8Array();
    return saved ? Buffer.concat([saved, ...heard.unsaved]) : new Uint8Array();
  }

  function removeAudio(item: DictationItem): void {
    closeAudio(item);
    attempt('remove audio', () => audio.remove(item.id));
  }

  /** The audio of an incomplete text is the only way to the rest of it. */
  function retainsAudio(item: DictationItem, { status }: Outcome): boolean {
    if (savedBytes(item) === 0 || status === 'cancelled' || status === 'empty') return false;
    return UNDELIVERED.includes(status) || item.result?.incomplete === true || prefs().keepAudio;
  }

  /**
   * What the history keeps of a dictation. Where it is switched off, only what may have to be tried again, without its
   * words.
   */
  function keptOf(entry: DictationEntry, { result }: DictationItem): DictationEntry | undefined {
    if (prefs().historyDays !== 0) return entry;
    const status = result?.incomplete ? 'incomplete' : entry.status;
    return entry.audioPath && UNDELIVERED.includes(status)
      ? { ...entry, status, raw: '', text: '', words: 0 }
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

  /** `isSafe` where the history is as it should be now. */
  function record(item: DictationItem, outcome: Outcome): { entry: DictationEntry; isSafe: boolean } {
    const audioPath = retainsAudio(item, outcome) ? audio.path(item.id) : null;
    const entry = { ...entryOf(item, outcome), audioPath };
    // An undone dictation is replayed too, but has no row yet.
    const retried = item.earlier?.status === 'cancelled' ? undefined : item.earlier;
    const isDeleted = retried && isGone(retried.id);
    // A retry that is called off or brings no text must not cost what was there.
    const isInVain = retried && !outcome.text && (retried.text || outcome.status === 'cancelled');
    if (isInVain && !isDeleted) return { entry, isSafe: true };

    const kept = isDeleted ? undefined : keptOf(entry, item);
    if (kept?.audioPath) attempt('keep audio', () => audio.renew(entry.id, entry.endedAt));
    else removeAudio(item);
    const isSafe = attempt('keep the history', () => {
      if (entry.status === 'inserted' || entry.status === 'copied') history.markUsed(entry.startedAt);
      if (kept) history.save(kept);
      else history.remove(entry.id);
    });
    return { entry, isSafe };
  }

  return { openAudio, append, closeAudio, readAudio, removeAudio, record };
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
