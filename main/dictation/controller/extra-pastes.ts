/** Pastes of a text that is there already, the last one or one of the history's, into whatever has the focus now. */
import type { Scheduled } from '../../base/schedule.ts';
import type { DictationEventOf, PasteFailure } from '../helper-events.ts';
import { type Clipboard, type Copy, FAILURE_NOTICE, PASTE_TIMEOUT_MS } from './clipboard.ts';
import type { ControllerDeps } from './controller-deps.ts';
import type { Flight } from './flight.ts';

interface ExtraPaste {
  text: string;
  historyId?: string;
  timer: Scheduled;
}

export function createExtraPastes(deps: ControllerDeps, flight: Flight, clipboard: Clipboard) {
  const pastes = new Map<string, ExtraPaste>();

  function pasteText(text: string, historyId?: string): void {
    const requestId = deps.uuid();
    const timer = deps.schedule(
      () => copyInstead(requestId, 'failed', clipboard.copyUnaided),
      PASTE_TIMEOUT_MS,
    );
    pastes.set(requestId, { text, historyId, timer });
    if (deps.send({ type: 'paste', requestId, text })) return;
    forget(requestId);
    deps.report('failed');
    flight.showNotice('failed', historyId);
  }

  function onPasteResult({ requestId, ok, reason = 'failed' }: DictationEventOf<'pasteResult'>): void {
    if (ok) forget(requestId);
    else copyInstead(requestId, reason, clipboard.copy);
  }

  function copyInstead(requestId: string, reason: PasteFailure, copy: Copy): void {
    const paste = pastes.get(requestId);
    if (!paste) return;
    paste.timer.cancel();
    deps.report(reason);
    copy(paste.text, (copied) => {
      if (pastes.delete(requestId))
        flight.showNotice(copied ? FAILURE_NOTICE[reason] : 'failed', paste.historyId);
    });
  }

  function forget(requestId: string): void {
    pastes.get(requestId)?.timer.cancel();
    pastes.delete(requestId);
  }

  function forgetAll(): void {
    for (const requestId of pastes.keys()) forget(requestId);
  }

  return { pasteText, onPasteResult, forgetAll };
}
