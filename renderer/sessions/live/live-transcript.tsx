import {
  type RefObject,
  useCallback,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
} from 'react';
import type { LiveLine } from '../../../main/live/live-meeting.ts';
import { useApi } from '../../kit/api.tsx';
import { useStore } from '../../kit/data/store.ts';
import { useRowsInPane } from '../../kit/lists/use-rows-in-pane.ts';
import {
  liveMeetingNow,
  type MeetingFacts,
  markCaughtUp,
  setTranscriptOnPage,
  shownLine,
  useOfLiveMeeting,
} from '../../kit/live/live-meeting.ts';
import { clockAt } from '../../kit/live/meeting-words.ts';
import { offersWhatDidIMiss } from '../../kit/live/unseen-speech.ts';
import { useWindowAttending } from '../../kit/page/presence.ts';
import { t } from '../../kit/translator.ts';
import { createFollower } from './follower.ts';
import { LiveLineRow } from './live-line-row.tsx';
import { shadesOf } from './live-lines.ts';
import { EndStatus, GreyLine, LiveTextStatus } from './live-text-status.tsx';
import styles from './live-transcript.module.css';
import { MissedButtons } from './missed-buttons.tsx';

const NO_LINES: readonly LiveLine[] = [];
const LINE_ESTIMATE = 64;
/** Where a line stands that was looked for, as a part of the height. */
const MIDDLE = 0.45;
/** Stands before the first line that was missed. */
const GAP = 'gap';

interface LiveTranscriptProps {
  meeting: MeetingFacts;
  /** It is in sight, and not behind the notes. */
  shown: boolean;
  /** Brings it into sight. */
  onShow: () => void;
  onAskMissed?: () => void;
}

/** What is said in the meeting, as it is said. */
export function LiveTranscript({ meeting, shown, onShow, onAskMissed }: LiveTranscriptProps) {
  const { meetingId, startedAt } = meeting;
  const { liveMeeting } = useApi();
  const lines = useOfLiveMeeting((live) => live.meeting?.lines) ?? NO_LINES;
  const unseen = useOfLiveMeeting((live) => live.unseen);
  const sought = useOfLiveMeeting((live) => live.showLine);

  const isSeen = useWindowAttending() && shown;
  const seen = useRef(isSeen);
  useLayoutEffect(() => {
    seen.current = isSeen;
  });
  const follower = useMemo(
    () =>
      createFollower({
        lineIds: () => liveMeetingNow()?.lines.map(({ id }) => id) ?? [],
        reachedNewest: () => seen.current && markCaughtUp(),
      }),
    [],
  );
  const { seenAbove } = useStore(follower.view);
  const isFollowing = seenAbove === undefined;
  useEffect(() => {
    setTranscriptOnPage(shown && isFollowing);
    return () => setTranscriptOnPage(false);
  }, [shown, isFollowing]);

  const offersMissed = offersWhatDidIMiss(meeting, unseen);
  const gapId = offersMissed ? unseen.fromId : undefined;
  const keys = useMemo(() => keysOf(lines, gapId), [lines, gapId]);
  const rows = useRowsInPane({ keys, estimate: LINE_ESTIMATE });
  const lineById = useMemo(() => new Map(lines.map((line) => [line.id, line])), [lines]);
  const shades = useMemo(() => shadesOf(lines), [lines]);
  const newestKeys = useRef(keys);
  useLayoutEffect(() => {
    newestKeys.current = keys;
  });
  const pane = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  useFollowedPane(follower, pane, content);

  const { bring } = rows;
  const goToKey = (key: string, part: number, atGap = false) =>
    follower.goTo(() => bring(newestKeys.current.indexOf(key), part), atGap);
  useWhen(isSeen, () => gapId !== undefined && goToKey(GAP, 0, true));
  useWhen(unseen.fromId === undefined, follower.caughtUp);
  useWhen(sought !== undefined && !shown, onShow);
  useWhen(shown && sought, () => {
    if (sought === undefined) return;
    goToKey(sought, MIDDLE);
    shownLine();
  });

  const addToNotes = useCallback(
    (lineId: string) => void liveMeeting.addToNotes(meetingId, lineId).catch(() => {}),
    [liveMeeting, meetingId],
  );

  return (
    <div className={styles.transcript}>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls */}
      <section ref={pane} className={styles.pane} tabIndex={0} aria-label={t('live-meeting.transcript')}>
        <div ref={content}>
          <LiveTextStatus meeting={meeting} isEmpty={lines.length === 0} />
          <div ref={rows.attach}>
            <div style={{ height: rows.before }} />
            {keys.slice(rows.start, rows.end).map((key) => {
              const line = lineById.get(key);
              return (
                <div key={key} ref={rows.measure(key)}>
                  {line ? (
                    <LiveLineRow
                      line={line}
                      startedAt={startedAt}
                      shade={shades.get(line.who) ?? 1}
                      onAdd={addToNotes}
                    />
                  ) : (
                    <GapMark startedAt={startedAt} line={lineById.get(gapId ?? '')} />
                  )}
                </div>
              );
            })}
            <div style={{ height: rows.after }} />
          </div>
          <GreyLine />
          <EndStatus meeting={meeting} isEmpty={lines.length === 0} />
        </div>
      </section>
      <MissedButtons
        follower={follower}
        lines={lines}
        unseen={unseen}
        onAskMissed={offersMissed ? onAskMissed : undefined}
      />
    </div>
  );
}

function keysOf(lines: readonly LiveLine[], gapId: string | undefined): readonly string[] {
  const ids = lines.map(({ id }) => id);
  const place = gapId === undefined ? -1 : ids.indexOf(gapId);
  return place < 0 ? ids : ids.toSpliced(place, 0, GAP);
}

function useFollowedPane(
  { attach }: ReturnType<typeof createFollower>,
  pane: RefObject<HTMLElement | null>,
  content: RefObject<HTMLElement | null>,
) {
  useLayoutEffect(
    () => (pane.current && content.current ? attach(pane.current, content.current) : undefined),
    [attach, pane, content],
  );
}

/** Acts each time that the condition comes to hold, or holds for something else. */
function useWhen(condition: unknown, act: () => void) {
  const actNow = useEffectEvent(act);
  useEffect(() => {
    if (condition) actNow();
  }, [condition]);
}

function GapMark({ startedAt, line }: { startedAt: string; line: LiveLine | undefined }) {
  if (!line) return null;
  return (
    <p className={styles.gap}>
      {t('live-meeting.since-you-looked', { time: clockAt(startedAt, line.startMs) })}
    </p>
  );
}
