/** The capsule after a meeting, which says that its notes are being written and then that they are ready. */
import type { Scheduled } from '../../../base/schedule.ts';
import type { PanelEnding } from '../../../live/panel/panel-messages.ts';
import type { NotesOutcome } from '../../helper/helper-protocol.ts';
import type { HelperContext } from '../helper-context.ts';

const READY_SHOWN_MS = 5_000;
const WRITING_SHOWN_MS = 600_000;

export type EndingCapsule = ReturnType<typeof createEndingCapsule>;

export function createEndingCapsule({ schedule, redraw, emit }: HelperContext) {
  let shown: { meetingId: string; ready: boolean; timer: Scheduled } | undefined;
  let isDue = false;
  let isHeld = false;
  let isNoticeOn = true;

  function show(meetingId: string, ready: boolean): void {
    if (shown?.meetingId !== meetingId) isHeld = false;
    isDue = false;
    shown?.timer.cancel();
    shown = { meetingId, ready, timer: schedule(runOut, ready ? READY_SHOWN_MS : WRITING_SHOWN_MS) };
    redraw();
  }

  function runOut(): void {
    isDue = true;
    if (!isHeld) remove();
  }

  function remove(): void {
    if (!shown) return;
    shown.timer.cancel();
    shown = undefined;
    redraw();
  }

  return {
    remove,
    showWriting: (meetingId: string) => show(meetingId, false),

    state: (): PanelEnding | undefined =>
      shown && {
        kind: 'ending',
        meetingId: shown.meetingId,
        ready: shown.ready,
        ...(!isNoticeOn && { capsuleOff: true }),
      },

    notesOutcome(meetingId: string, outcome: NotesOutcome): void {
      if (shown?.meetingId !== meetingId) return;
      if (outcome === 'ready') show(meetingId, true);
      else remove();
    },

    setNotice(enabled: boolean): void {
      isNoticeOn = enabled;
    },

    /** The person wants to see no more of these. */
    closeForGood(): void {
      if (!shown) return;
      isNoticeOn = false;
      emit({ type: 'endingClosed' });
      remove();
    },

    hold(): void {
      isHeld = true;
    },

    release(): void {
      isHeld = false;
      if (isDue) remove();
    },
  };
}
