/** Starting meeting notes by hand, and the meeting whose notes are being taken. */
import { formatElapsed } from '../../../main/base/values/elapsed.ts';
import { useApi } from '../../kit/api.tsx';
import { Kbd } from '../../kit/controls/kbd.tsx';
import { useRecordings } from '../../kit/data/library-lists.ts';
import { formatAccelerator } from '../../kit/formats/accelerator.ts';
import { coachMark } from '../../kit/guide/coach-marks.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { useLiveMeeting } from '../../kit/live/live-meeting.ts';
import { meetingLength } from '../../kit/live/unseen-speech.ts';
import { LiveRing } from '../../kit/marks/live-ring.tsx';
import { useNow } from '../../kit/page/use-now.ts';
import { isWindows, openElsewhere } from '../../kit/platform.ts';
import { uploadFailureOf } from '../../kit/sessions/local-upload.ts';
import { processingCopy } from '../../kit/sessions/processing-copy.ts';
import { ProcessingLine } from '../../kit/sessions/processing-line.tsx';
import { useExperiments } from '../../kit/status/experiments.ts';
import { useGeneral } from '../../kit/status/general.ts';
import { t } from '../../kit/translator.ts';
import { Row, type RowProps } from '../blocks/row.tsx';
import { useInputs } from '../inputs.ts';
import styles from './meeting-rows.module.css';
import { canStartMeetingNotes, type ShownMeeting, shownMeeting } from './shown-meeting.ts';

export function MeetingRows() {
  const { core } = useInputs();
  const { meetingCapture, meetingNotes } = useExperiments();
  const { meeting: live } = useLiveMeeting();
  if (!meetingCapture) return null;
  const meeting = shownMeeting(live, core?.meeting);
  const canStart =
    (!meeting || meeting.ended) && canStartMeetingNotes(core?.meeting, meetingNotes?.pausedUntil);
  return (
    <>
      {canStart && <StartRow />}
      {meeting &&
        (live && meeting.ended ? <EndedRow meetingId={live.meetingId} /> : <LiveRow meeting={meeting} />)}
    </>
  );
}

function StartRow() {
  const { core } = useApi();
  const { rail } = useInputs();
  const shortcut = useGeneral().data?.shortcuts.meeting;
  const label = t('sessions.start-meeting');
  return (
    <div className={styles.start}>
      <Row
        mark={<Icon name="pen" />}
        label={label}
        title={rail && label}
        {...coachMark('meeting')}
        onClick={() => core.startMeetingNotes().catch(() => {})}
      >
        {shortcut?.status === 'on' && shortcut.accelerator && (
          <Kbd>{formatAccelerator(shortcut.accelerator, isWindows ? 'win32' : 'darwin')}</Kbd>
        )}
      </Row>
    </div>
  );
}

function LiveRow({ meeting: { startedAt, paused, pausedMs = 0, pausedAt } }: { meeting: ShownMeeting }) {
  const { rail } = useInputs();
  const now = useNow(!paused);
  const length = formatElapsed(meetingLength({ startedAt, pausedMs, pausedAt }, now));
  const words = `${t(paused ? 'agents.paused' : 'sessions.listening')} · ${length}`;
  const underIcon = rail && (
    <span className={styles.length} aria-hidden="true">
      {length}
    </span>
  );
  return (
    <MeetingRow
      mark={<LiveRing still={paused} />}
      label={words}
      title={rail && words}
      adornment={underIcon}
      paused={paused}
    />
  );
}

/** The meeting that is over. Only now are the recordings read: they alone tell that an upload has failed. */
function EndedRow({ meetingId }: { meetingId: string }) {
  const { rail } = useInputs();
  const recordings = useRecordings();
  const failure = recordings.data && uploadFailureOf(recordings.data, meetingId);
  const words = failure ? processingCopy(failure)?.label : t('sessions.writing-notes');
  return (
    <MeetingRow
      mark={failure ? <Icon name="warning" className={styles.failed} /> : <LiveRing still />}
      label={failure ? <ProcessingLine processing={failure} /> : words}
      title={rail && words}
      paused
    />
  );
}

function MeetingRow({ paused, ...row }: RowProps & { paused: boolean }) {
  const { onOpenMeeting } = useInputs();
  return (
    <div className={styles.meeting} data-paused={paused || undefined}>
      <Row {...row} {...coachMark('meeting')} onClick={(event) => onOpenMeeting(openElsewhere(event))} />
    </div>
  );
}
