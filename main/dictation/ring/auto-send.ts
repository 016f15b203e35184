/**
 * Presses Return after a ring's dictation, so that a spoken message is sent without a hand on the keyboard. A message
 * can't be called back: the helper guards the field while the countdown shows, and the least doubt calls it off.
 */
import type { Now, Schedule, Scheduled } from '../../base/schedule.ts';
import type { DictationEvent, SendCommand } from '../helper-events.ts';

export interface AutoSendDeps {
  enabled: () => boolean;
  /** Whether the ring is ready, and still by this link. */
  ready: (generation: string) => boolean;
  send: SendCommand;
  changed: () => void;
  now: Now;
  schedule: Schedule;
  uuid: () => string;
}

interface Pending {
  /** Of every command about it. */
  id: string;
  generation: string;
  /** The focus query whose field got the text. */
  target: string;
  timer: Scheduled;
  /** Only during the countdown. */
  until?: number;
  sent?: boolean;
}

const AUTO_SEND_MS = 3_000;
/** For the helper's word that the guard is armed, and that Return was pressed. */
const ANSWER_MS = 1_000;

export function createRingAutoSend({ enabled, ready, send, changed, now, schedule, uuid }: AutoSendDeps) {
  let supported = false;
  let pending: Pending | undefined;

  const mayGoOn = (generation: string) => enabled() && ready(generation);

  function inserted(generation: string, target: string): void {
    cancel();
    if (!supported || !mayGoOn(generation)) return;
    pending = { id: uuid(), generation, target, timer: schedule(cancel, ANSWER_MS) };
    if (!send({ type: 'watchReturnGuard', requestId: pending.id })) cancel();
  }

  function handle(event: DictationEvent): void {
    if (event.type === 'helper') {
      cancel();
      supported = event.state === 'ready' && Boolean(event.capabilities?.includes('dictationAutoSendV1'));
      changed();
    } else if (interrupts(event)) {
      cancel();
    } else if (pending && 'requestId' in event && event.requestId === pending.id) {
      if (event.type === 'returnGuard' && event.state === 'armed') countDown(pending);
      else cancel();
    }
  }

  function countDown(armed: Pending): void {
    if (armed.until !== undefined || armed.sent) return;
    sync();
    if (pending !== armed) return;
    armed.timer.cancel();
    armed.until = now() + AUTO_SEND_MS;
    armed.timer = schedule(() => pressReturn(armed), AUTO_SEND_MS);
    changed();
  }

  function pressReturn(due: Pending): void {
    sync();
    if (pending !== due) return;
    due.sent = true;
    due.until = undefined;
    due.timer = schedule(cancel, ANSWER_MS);
    if (send({ type: 'pressReturn', requestId: due.id, target: due.target, guardId: due.id })) changed();
    else cancel();
  }

  function sync(): void {
    if (pending && !mayGoOn(pending.generation)) cancel();
  }

  function cancel(): void {
    if (!pending) return;
    const { id, timer } = pending;
    pending = undefined;
    timer.cancel();
    send({ type: 'cancelReturnGuard', requestId: id });
    changed();
  }

  const state = () => (pending?.until === undefined ? undefined : { until: pending.until });

  return { cancel, supported: () => supported, state, sync, inserted, handle };
}

function interrupts(event: DictationEvent): boolean {
  if (event.type === 'ringCapture' || event.type === 'dictationCapture') return event.state === 'started';
  return event.type === 'dictationKey' || (event.type === 'ringStatus' && event.state !== 'ready');
}
