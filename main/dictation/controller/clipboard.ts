/**
 * The clipboard is where a text goes that can't be pasted, so it must not depend on the helper whose failure may be
 * the very reason.
 */
import type { DictationNotice } from '../dictation-state.ts';
import type { PasteFailure } from '../helper-events.ts';
import type { ControllerDeps } from './controller-deps.ts';

/** For the helper's answer to a paste, and to the question of what has the focus. */
export const PASTE_TIMEOUT_MS = 3_000;

export const FAILURE_NOTICE: Record<PasteFailure, DictationNotice> = {
  secure: 'password',
  not_editable: 'noTextField',
  focus_changed: 'pasteFailed',
  no_accessibility: 'accessibility',
  failed: 'pasteFailed',
};

/** Tells, at once or later, whether the text is on the clipboard. */
export type Copy = (text: string, done?: (copied: boolean) => void) => void;

export type Clipboard = ReturnType<typeof createClipboard>;

export function createClipboard({ send, writeClipboard, log }: ControllerDeps) {
  const write: Copy = (text, done) => {
    writeClipboard(text).then(
      () => done?.(true),
      () => {
        log('[dictation] could not write to the clipboard');
        done?.(false);
      },
    );
  };

  const copy: Copy = (text, done) => (send({ type: 'copy', text }) ? done?.(true) : write(text, done));

  /**
   * A helper that left a request unanswered may never get to this one. It is asked all the same: should it come to,
   * it ends its paste by putting back what the clipboard held before.
   */
  const copyUnaided: Copy = (text, done) => {
    send({ type: 'copy', text });
    write(text, done);
  };

  return { copy, copyUnaided };
}
