/**
 * The grey line of one connection. Partial transcripts come many times a second and change their mind; what is shown
 * of them never shrinks to its own beginning, outlives a blank for a while, and hands whole sentences on early.
 */
import { present } from '../../base/values/stored-values.ts';
import { latinMarksText } from '../text/latin-marks.ts';
import {
  createSentencePreview,
  type FrozenPrefix,
  type PreviewUpdate,
  steadyText,
  takesBack,
} from '../text/sentence-preview.ts';
import type { ConnectionContext } from './connection-context.ts';
import type { Companions } from './requests.ts';
import { meetingMs, type PartialTranscript } from './server-messages.ts';

export const BLANK_HOLD_MS = 4000;

export interface PartialsDeps {
  companions: Companions;
  canSettle: () => boolean;
  /** Seconds: up to where the audio that was sent held speech. */
  speechThrough: () => number;
}

export interface Partials {
  hear: (partial: PartialTranscript) => void;
  hasWords: () => boolean;
  /** The words were committed. Answers how far they had been settled. */
  committed: () => FrozenPrefix | undefined;
  /** The first so many milliseconds of audio are sent again, and their words are on show already. */
  replay: (milliseconds: number) => void;
  /** A segment finished so many milliseconds into the audio. */
  finishedAt: (milliseconds: number) => void;
}

export function createPartials(context: ConnectionContext, deps: PartialsDeps): Partials {
  const { stats, emit } = context;
  // Words that may yet be redacted, marked or edited don't become lines early.
  const hasPreview = !(deps.companions.entities || deps.companions.redacted || deps.companions.edited);
  const preview = createSentencePreview();
  const recheck = context.timer();
  const blankHold = context.timer();
  let lastText = '';
  let lastSteady = '';
  let replayEnd: number | undefined;

  function hear(partial: PartialTranscript): void {
    const { text, words } = partial;
    const { offsetMs } = context;
    const tailBefore = preview.frozen()?.tail ?? lastText;
    const { tail, sentences, waitMs }: PreviewUpdate =
      hasPreview && offsetMs !== undefined
        ? preview.update(text, words, context.now(), deps.canSettle(), deps.speechThrough())
        : { tail: text, sentences: [] };
    if (waitMs === undefined) recheck.cancel();
    else recheck.set(() => hear(partial), waitMs);

    for (const { start, end, speaker, text: sentence } of sentences) {
      const [startMs, endMs] = [meetingMs(offsetMs ?? 0, start), meetingMs(offsetMs ?? 0, end)];
      emit(present({ type: 'sentence', text: latinMarksText(sentence), startMs, endMs, speaker }));
      lastSteady = '';
    }
    if (sentences.length > 0 || text !== lastText || tail !== tailBefore) show(partial, tail);
  }

  function show({ text, words }: PartialTranscript, tail: string): void {
    const isBlank = text.trim() === '';
    const candidate = latinMarksText(steadyText(tail, words));
    const steady = isBlank || lastSteady.startsWith(candidate) ? lastSteady : candidate;
    if (isBlank && steady) blankHold.set(endBlankHold, BLANK_HOLD_MS);
    else blankHold.cancel();

    if (steady !== candidate) stats.greyHeld++;
    if (takesBack(lastText, text)) {
      stats.scribeTakenBack++;
      if (lastText.startsWith(text)) stats.scribeShorter++;
    }
    if (steady !== lastSteady) stats.greyChanges++;
    if (takesBack(lastSteady, steady)) stats.greyTakenBack++;

    lastText = text;
    lastSteady = steady;
    const speaker = words.findLast((word) => word.speaker)?.speaker;
    emit(present({ type: 'partial', text, steady, speaker }));
  }

  function endBlankHold(): void {
    lastSteady = '';
    stats.greyChanges++;
    emit({ type: 'partial', text: '', steady: '' });
  }

  return {
    hear,
    hasWords: () => lastText.trim() !== '',
    committed() {
      recheck.cancel();
      blankHold.cancel();
      const wasShowing = lastText !== '' || lastSteady !== '';
      lastText = '';
      lastSteady = '';
      if (wasShowing) emit({ type: 'partial', text: '', steady: '', commit: true });
      const frozen = preview.frozen();
      preview.reset(replayEnd);
      return frozen;
    },
    replay(milliseconds) {
      if (!hasPreview) return;
      replayEnd = milliseconds / 1000;
      preview.reset(replayEnd);
    },
    finishedAt(milliseconds) {
      if (replayEnd === undefined || milliseconds / 1000 < replayEnd) return;
      if (preview.frozen()?.through === replayEnd) preview.reset();
      replayEnd = undefined;
    },
  };
}
