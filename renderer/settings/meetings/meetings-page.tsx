/*
 * Shows the meetings pane of the settings from two sources: the core's status, handed in as a
 * prop, and the meeting notes state, taken from the experiments. Either may still be undefined, so
 * the sections that need one are left out until it is there, while the status row copes without
 * both. Resuming and choosing a transcript mode go out through the core API.
 */
import type { CoreStatus } from '../../../main/agents/daemon/core-status.ts';
import { LIVE_LANGUAGE_COUNT } from '../../../main/live/live-language.ts';
import type { MeetingNotesState } from '../../../main/meetings/meeting-notes-state.ts';
import { pausedUntilText } from '../../../main/meetings/paused-until.ts';
import { useApi } from '../../kit/api.tsx';
import { useOptimisticProp } from '../../kit/data/use-optimistic.ts';
import { systemClock } from '../../kit/formats/date-fields.ts';
import { onThis } from '../../kit/formats/device-wording.ts';
import { LiveRing } from '../../kit/marks/live-ring.tsx';
import { useExperiments } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import { TranscriptChoice } from '../../sessions/transcript-choice/transcript-choice.tsx';
import { Row, RowButton } from '../rows/row.tsx';
import { Note, Rows, Section } from '../rows/section.tsx';
import { MeetingApps } from './meeting-apps.tsx';
import { MeetingDevicesGroup } from './meeting-devices-group.tsx';
import styles from './meetings-page.module.css';
import { TranscriptionLanguageRow } from './transcription-language-row.tsx';

/** How meetings are noticed, heard and written down on this computer. */
export function MeetingsPage({ core }: { core: CoreStatus | undefined }) {
  const notes = useExperiments().meetingNotes;
  // A pause counts as set up even if the core reports meetings as not enabled. Without the second
  // half, the device and app groups would vanish for as long as a pause lasts.
  const isSetUp = core?.meeting.enabled === true || notes?.pausedUntil !== undefined;
  return (
    <>
      <Section label={t('settings.pane.meetings')}>
        <Note>{onThis(t('settings.meetings.intro'))}</Note>
        <Rows>
          <StatusRow meeting={core?.meeting} pausedUntil={notes?.pausedUntil} />
        </Rows>
      </Section>
      <TranscriptionLanguageRow />
      {notes && <TranscribeSection notes={notes} />}
      {notes && isSetUp && <MeetingDevicesGroup notes={notes} />}
      {core && isSetUp && <MeetingApps apps={core.meetingApps} />}
    </>
  );
}

/**
 * Both values may be undefined, so the row can be drawn before the core or the notes have reported
 * anything. It then reads as not set up.
 */
interface StatusRowProps extends Pick<MeetingNotesState, 'pausedUntil'> {
  meeting: CoreStatus['meeting'] | undefined;
}

function StatusRow({ meeting, pausedUntil }: StatusRowProps) {
  const { core } = useApi();
  const active = meeting?.active;
  // A meeting being noted wins over a pause: with both present, the row names the app and offers
  // no button to resume.
  const isPaused = !active && pausedUntil !== undefined;

  function words() {
    if (active) return t('settings.meetings.taking-notes', { app: active.appName });
    if (isPaused) {
      // The time is worded against the moment of rendering. No timer here renders it again as the
      // clock moves on.
      const time = pausedUntilText(pausedUntil, Date.now(), t, systemClock);
      return t('settings.meetings.paused-until', { time });
    }
    return meeting?.enabled ? t('settings.meetings.on') : onThis(t('settings.meetings.not-set-up'));
  }

  const helper = onThis(t('settings.meetings.helper'));
  return (
    <Row
      title={words()}
      detail={
        active ? (
          <span className={styles.live}>
            <LiveRing />
            {helper}
          </span>
        ) : (
          helper
        )
      }
    >
      {isPaused && (
        // What follows comes back as the new state.
        <RowButton onClick={() => core.resumeMeetingNotes().catch(() => {})}>
          {t('settings.meetings.resume')}
        </RowButton>
      )}
    </Row>
  );
}

function TranscribeSection({ notes }: { notes: MeetingNotesState }) {
  const { core } = useApi();
  // The default covers a shown value that is undefined, so the choice has a value from the first
  // render.
  const { shown = notes.transcribe, mutate } = useOptimisticProp(notes.transcribe);
  return (
    <div className={styles.transcribe}>
      <TranscriptChoice
        value={shown}
        onChoose={(mode) =>
          mutate({
            lane: 'meeting-transcribe',
            change: () => mode,
            // The chosen mode is both what the change shows and what is sent, so the two must stay
            // the same.
            send: () => core.setMeetingTranscribe(mode),
            failed: '',
          })
        }
        unavailable={notes.liveTextUnavailable}
        foot={t('settings.meetings.transcribe.foot', { number: LIVE_LANGUAGE_COUNT })}
      />
      <Note>{t('settings.meetings.transcribe.audio-note')}</Note>
    </div>
  );
}
