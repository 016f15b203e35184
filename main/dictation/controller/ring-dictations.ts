/**
 * Dictations that the ring begins. A press shows as listening at once, though its capture follows only when the
 * radio has caught up; and a capture is committed only when the ring has vouched for the whole of it.
 */
import { steadyClock } from '../../base/schedule.ts';
import { createRecentSet } from '../ring/recent-set.ts';
import type { RingEventOf } from '../ring/ring-messages.ts';
import { type Capture, NO_AUDIO_MS } from './capture.ts';
import type { ControllerDeps } from './controller-deps.ts';
import type { DictationItem, RingCapture } from './dictation-item.ts';
import type { Flight } from './flight.ts';

const RETIRED_PRESSES = 64;
const PRESSED = 1;
const RELEASED = 3;

export function createRingDictations(
  { send, now: timeOfDay, elapsed, schedule }: ControllerDeps,
  flight: Flight,
  capture: Capture,
  begin: (ring: RingCapture) => void,
) {
  /** Reports come late and twice: a press that is over never shows again. */
  const retired = createRecentSet<string>(RETIRED_PRESSES);
  const keyOf = ({ generation, pressId }: RingEventOf<'ringPress'>) => `${generation}:${pressId}`;

  const ringItems = () => [...flight.items.values()].filter(({ ring }) => ring);
  const isBusy = () => Boolean(flight.listening) || ringItems().some(({ captureOver }) => !captureOver);

  function itemOf({ captureId, generation }: RingCapture): DictationItem | undefined {
    return ringItems().find(({ ring }) => ring?.captureId === captureId && ring.generation === generation);
  }

  function pressEvent(report: RingEventOf<'ringPress'>): void {
    if (retired.has(keyOf(report)) || isBusy()) return;
    const { press } = flight;
    if (press && keyOf(press.report) === keyOf(report)) {
      if (report.phase === PRESSED || report.sequence <= press.report.sequence) return;
      if (report.phase === RELEASED) retirePress();
      else press.report = report;
    } else if (report.phase === PRESSED) {
      retirePress();
      const now = steadyClock(timeOfDay, elapsed);
      flight.press = { report, now, startedAt: now(), timer: schedule(withdrawPress, NO_AUDIO_MS) };
    }
    flight.publish();
  }

  function retirePress(): void {
    if (!flight.press) return;
    retired.add(keyOf(flight.press.report));
    flight.press.timer.cancel();
    flight.press = undefined;
  }

  function withdrawPress(): void {
    retirePress();
    flight.publish();
  }

  function onStatus({ generation, state }: RingEventOf<'ringStatus'>): void {
    if (state !== 'ready' && flight.press?.report.generation === generation) withdrawPress();
  }

  function onCapture({ captureId, generation, state }: RingEventOf<'ringCapture'>): void {
    const item = itemOf({ captureId, generation });
    if (state === 'stopping') {
      if (item) capture.stopItem(item, { physical: true });
    } else if (!item) {
      if (isBusy()) send({ type: 'ring', action: 'stop', captureId });
      else begin({ captureId, generation });
    }
  }

  function onEnded(end: RingEventOf<'ringEnded'>): void {
    const item = itemOf(end);
    if (!item || (end.id ?? item.id) !== item.id) return;
    if (end.integrity !== 'verified') {
      capture.failRing(item);
    } else if (!item.verified) {
      item.verified = true;
      capture.stopItem(item, { physical: true });
      capture.captureEnded(item);
    }
  }

  function disableRing(): void {
    retirePress();
    for (const item of ringItems()) capture.failRing(item, { silent: true });
    if (flight.state().notice?.kind.startsWith('ring')) flight.withdrawNotice();
    flight.publish();
  }

  return { pressEvent, retirePress, onStatus, onCapture, onEnded, disableRing };
}
