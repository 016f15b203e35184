import { memo, useMemo } from 'react';
import { speakerLabel } from '../../../main/live/notes-merge.ts';
import { shownMeetingId } from '../../../main/live/panel/panel-appearance.ts';
import { useStore } from '../../kit/data/store.ts';
import { Spinner } from '../../kit/feedback/spinner.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { bridge, language, t } from '../bridge.ts';
import { Disc } from '../controls/disc.tsx';
import { page } from '../page.ts';
import type { MeetingShown } from '../panel-page.ts';
import { clock } from '../pill/pill-tooltip.ts';
import { liveTextLine } from './live-text.ts';
import { SwitchedLinks } from './live-text-controls.tsx';
import styles from './transcript.module.css';
import { createSpeakerShades, type Row, speakerLetters, transcriptRows } from './transcript-rows.ts';
import { useFollowing } from './use-following.ts';
import { useLive, useView } from './use-reader.ts';

/** A formatter that is kept would stay in the time zone in which it was made. */
const shortTime = (at: number) =>
  new Date(at).toLocaleTimeString(language, { timeStyle: 'short', hourCycle: bridge.hourCycle });

/** The newest lines of the meeting under way, or the last ones of the meeting that has just ended. */
export function Transcript({ hidden }: { hidden: boolean }) {
  const { state, appearance } = useStore(page.shown);
  const shown = useStore(page.meetingShown);
  const shownLive = useLive(shownMeetingId(state, appearance === 'open'));
  const view = useView(shown?.reader);
  const following = useFollowing(shown?.reader);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each meeting hands its shades out anew
  const shadeOf = useMemo(createSpeakerShades, [shown]);
  const underWay = state.kind === 'meeting' ? shown : undefined;
  const status = underWay && liveTextLine(shownLive, view.pauses, t);

  function draw(row: Row) {
    switch (row.kind) {
      case 'head':
        return (
          <SpeakerHead key={row.key} speaker={row.speaker} at={row.startAt} shade={shadeOf(row.speaker)} />
        );
      case 'line': {
        const { id, text, partial } = row.line;
        const marks = { partial, isAnchor: row.isAnchor, isAdded: view.added.has(id) };
        return <Line key={row.key} id={id} text={text} underWay={underWay} {...marks} />;
      }
      case 'pause':
        return (
          <p key={row.key} className={styles.divider}>
            {t('meeting-helper.paused-at', { time: clock(row.seconds) })}
          </p>
        );
      case 'missed':
        return (
          <p key={row.key} className={styles.divider} data-missed>
            {t('meeting-helper.since-you-looked', { time: shortTime(row.since) })}
          </p>
        );
    }
  }

  return (
    <section
      {...following}
      className={styles.view}
      hidden={hidden}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls
      tabIndex={0}
      aria-label={t('live-meeting.transcript')}
      data-no-drag
    >
      {transcriptRows(shownLive?.lines ?? [], view).map(draw)}
      {status && (
        <p className={styles.status} role="status">
          {shownLive?.liveText === 'reconnecting' && <Spinner />}
          {status}
        </p>
      )}
      {underWay && shownLive && <SwitchedLinks update={shownLive} />}
    </section>
  );
}

interface SpeakerHeadProps {
  speaker: string;
  at: number | undefined;
  shade: number;
}

const SpeakerHead = memo(function SpeakerHead({ speaker, at, shade }: SpeakerHeadProps) {
  const label = speakerLabel(speaker, t);
  return (
    <h2 className={styles.head}>
      <span className={styles.square} data-shade={shade} aria-hidden="true">
        {speaker === 'You' ? <Icon name="userSolid" /> : speakerLetters(speaker, label)}
      </span>
      <span className={styles.name}>{label}</span>
      {at !== undefined && <time>{shortTime(at)}</time>}
    </h2>
  );
});

interface LineProps {
  id: string;
  text: string;
  partial: true | undefined;
  isAnchor: boolean;
  isAdded: boolean;
  /** Only a meeting that is under way takes lines into its notes. */
  underWay: MeetingShown | undefined;
}

const Line = memo(function Line({ id, text, partial, isAnchor, isAdded, underWay }: LineProps) {
  function addToNotes({ meetingId, reader }: MeetingShown): void {
    reader.markAdded(id);
    bridge.meeting({ type: 'addToNotes', meetingId, lineId: id });
  }

  return (
    <div
      className={styles.line}
      data-partial={partial}
      data-missed={isAnchor || undefined}
      data-added={isAdded || undefined}
    >
      <p>{text}</p>
      {underWay && !partial && (
        <Disc
          icon="plus"
          size={22}
          label={t('live-meeting.add-to-notes')}
          onClick={() => addToNotes(underWay)}
        />
      )}
    </div>
  );
});
