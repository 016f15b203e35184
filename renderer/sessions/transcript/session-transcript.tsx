import { type ReactNode, useEffect, useEffectEvent, useMemo, useState } from 'react';
import type { TranscriptPage } from '../../../main/library/transcript/transcript-turn.ts';
import { Empty } from '../../kit/feedback/empty.tsx';
import { Notice } from '../../kit/feedback/page-notice.tsx';
import { LoadMore } from '../../kit/sessions/load-more.tsx';
import { keyOf, type SessionNames } from '../../kit/sessions/session-names.ts';
import { usePagedTranscript } from '../../kit/sessions/use-paged-transcript.ts';
import type { SessionAudio } from '../../kit/sessions/use-session-audio.ts';
import { t } from '../../kit/translator.ts';
import { linesOfPick } from '../naming/line-pick.ts';
import { PickDock } from '../naming/pick-dock.tsx';
import { SavedGuesses } from '../naming/saved-guesses.tsx';
import { SheetToolsContext, useNaming } from '../naming/use-naming.ts';
import { useAutoLabelNotice } from '../voice/use-auto-label-notice.ts';
import { createLines, groupsOf, linesOfSpeaker, type SpeakerGroup } from './lines.ts';
import { SpeakerChips } from './speaker-chips.tsx';
import styles from './transcript.module.css';
import { TranscriptLines } from './transcript-lines.tsx';
import { useReadingAhead } from './use-playing-line.ts';
import { takeSpeaker, useWaitingSpeaker } from './waiting-speaker.ts';

export interface SessionTranscriptProps {
  sessionId: string;
  firstPage: TranscriptPage;
  names: SessionNames;
  /** Plays the session's recording: the line that is heard is marked, and lines can be sought. */
  audio?: SessionAudio;
  /** The speaker who is shown alone, where the caller needs to know. */
  selected?: number;
  onSelect?: (speaker: number | undefined) => void;
  /** Stands at the end of the row of speakers. */
  copy?: ReactNode;
}

const NO_GROUPS: readonly SpeakerGroup[] = [];

/** What was said in a session, line by line. Its place must scroll. */
export function SessionTranscript(props: SessionTranscriptProps) {
  const { sessionId, firstPage, names, audio, copy } = props;
  const { enabled } = names;
  const pages = usePagedTranscript(sessionId, firstPage);
  useReadingAhead(pages, audio, enabled);

  const linesOf = useMemo(() => createLines(names), [names]);
  const lines = useMemo(() => linesOf(pages.turns), [linesOf, pages.turns]);
  const groups = useMemo(() => (enabled ? groupsOf(lines, names) : NO_GROUPS), [enabled, lines, names]);
  const [selected, select] = useSelected(props, groups);

  const naming = useNaming({ sessionId, names, lines, audio, onShowAll: () => select(undefined) });
  const { attempts, pick, held } = naming;
  useAutoLabelNotice(sessionId, names, attempts);

  const shown = useMemo(() => {
    if (pick) return linesOfPick(lines, pick);
    return selected === undefined ? lines : linesOfSpeaker(lines, selected, names, held);
  }, [lines, pick, selected, names, held]);

  function choose(speaker: number | undefined) {
    select(speaker);
    if (speaker === undefined) naming.endPick();
  }

  if (pages.turns.length === 0) return <Empty title={t('speakers.no-transcript')} />;
  return (
    <SheetToolsContext value={naming.tools}>
      <div className={styles.transcript}>
        {!enabled && names.rejectable.length > 0 && (
          <SavedGuesses sessionId={sessionId} guesses={names.rejectable} attempt={attempts.attempt} />
        )}
        {(groups.length > 0 || copy) && (
          <div className={styles.head}>
            {groups.length > 0 ? (
              <SpeakerChips
                groups={groups}
                selected={selected === undefined || pick ? undefined : keyOf(names, selected)}
                all={selected === undefined && !pick}
                onSelect={choose}
              >
                {copy}
              </SpeakerChips>
            ) : (
              copy && <div className={styles.copy}>{copy}</div>
            )}
          </div>
        )}
        <TranscriptLines
          lines={shown}
          turns={pages.turns}
          names={names}
          groups={groups}
          audio={audio}
          pick={pick}
          onPick={naming.toggleLine}
          sheet={naming.sheet}
          selected={selected}
        />
        <LoadMore transcript={pages} />
        {(pick || attempts.offer || attempts.failed) && (
          <div className={styles.docks}>
            {attempts.failed && <Notice onClose={attempts.dismiss}>{t('speakers.save-failed')}</Notice>}
            {pick && <PickDock pick={pick} onDone={naming.finishPick} />}
            {attempts.offer && (
              <Notice action={{ label: t('speakers.undo'), onClick: attempts.undo }}>
                {attempts.offer.message}
              </Notice>
            )}
          </div>
        )}
      </div>
    </SheetToolsContext>
  );
}

/** Who is shown alone. Somebody who came to name a speaker finds them so, once there is a line of theirs. */
function useSelected(
  { sessionId, names, selected: given, onSelect }: SessionTranscriptProps,
  groups: readonly SpeakerGroup[],
): [selected: number | undefined, select: (speaker: number | undefined) => void] {
  const [own, setOwn] = useState<number>();
  const select = onSelect ?? setOwn;
  const toName = useWaitingSpeaker(sessionId);
  const isThere = toName !== undefined && groups.some(({ speakerNos }) => speakerNos.includes(toName.about));

  const selectNow = useEffectEvent(select);
  useEffect(() => {
    if (toName && isThere) selectNow(takeSpeaker(sessionId));
  }, [toName, isThere, sessionId]);

  const selected = onSelect ? given : own;
  return [names.enabled ? selected : undefined, select];
}
