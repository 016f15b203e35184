import { type ReactNode, useEffect, useEffectEvent, useMemo, useState } from 'react';
import { SCHEDULED_TASKS } from '../../../main/account/feature-flags.ts';
import type { RecordingDetail } from '../../../main/library/records/session-detail.ts';
import { SegmentedControl } from '../../kit/controls/segmented-control.tsx';
import { DetailActions } from '../../kit/detail-head/detail-actions.tsx';
import { SeekContext } from '../../kit/markdown/contexts.ts';
import { useElementWidth } from '../../kit/right-column/use-element-width.ts';
import { processingCopy } from '../../kit/sessions/processing-copy.ts';
import { type SessionAudio, useSessionAudio } from '../../kit/sessions/use-session-audio.ts';
import { useSessionNames } from '../../kit/sessions/use-session-names.ts';
import { takeMoment, useWaitingMoment } from '../../kit/sessions/waiting-moment.ts';
import { useExperiments } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import { YourNotesContext } from '../../notes/your-notes-context.ts';
import { SessionAttachments } from '../attachments/session-attachments.tsx';
import { useSessionFiles } from '../attachments/use-session-files.ts';
import { MoreOfSession, ShareSession } from '../commands/session-actions.tsx';
import { sessionTarget } from '../commands/session-facts.ts';
import { SpeakerList } from '../notes/speaker-list.tsx';
import { PanelColumns, type PanelSpec, PanelToggles } from '../panels/panel-columns.tsx';
import { panelMode, usePanels } from '../panels/use-panels.ts';
import { PlayerBar } from '../player/recording-player.tsx';
import { useContentEngagement } from '../player/use-content-engagement.ts';
import { pendingTranscript } from '../processing/pending-transcript.ts';
import { ShareLinkNotice } from '../sharing/share-link-notice.tsx';
import { useSessionShareEnabled, useShareLink } from '../sharing/use-share-link.ts';
import { useWaitingSpeaker } from '../transcript/waiting-speaker.ts';
import { AskSession } from './ask-session.tsx';
import { CopyNotes, CopyTranscript } from './copy-buttons.tsx';
import { DetailHead } from './detail-head.tsx';
import type { SessionDetailProps } from './detail-props.ts';
import { DetailToolbar } from './detail-toolbar.tsx';
import { FollowUpsView } from './follow-ups-view.tsx';
import { NotesView } from './notes-view.tsx';
import styles from './session-detail.module.css';
import { speakersOf } from './session-speakers.ts';
import { TranscriptView } from './transcript-view.tsx';
import { useDetailKeys } from './use-detail-keys.ts';
import { useFollowUps, useTypedNotes } from './use-detail-reads.ts';
import { type DetailTab, useDetailReports } from './use-detail-reports.ts';
import { useStarting } from './use-starting.ts';
import { useYourNotes } from './use-your-notes.ts';

interface SessionDetailBodyProps extends SessionDetailProps {
  detail: RecordingDetail;
  /** Of its place, where something else stood there before. */
  width: number;
}

/** A session as far as there is room: its notes with the other views beside them, or one view at a time. */
export function SessionDetailBody(props: SessionDetailBodyProps) {
  const { detail, commands, beside, edge, onAsk, onSendTo } = props;
  const { session, notes, transcript, audioFileId } = detail;
  const { id } = session;
  const { flags } = useExperiments();
  const withAutomations = flags[SCHEDULED_TASKS] === true;
  const names = useSessionNames(id);
  const typed = useTypedNotes(id);
  const followUps = useFollowUps(id);
  const starting = useStarting(id);
  const audio = useSessionAudio(audioFileId, session.durationMillis, id);
  useMomentToPlay(id, audio?.playFrom);
  const shareLink = useShareLink(id, {
    shared: session.shared === true,
    hasAudio: audioFileId !== undefined,
  });
  const share = useSessionShareEnabled() ? shareLink : undefined;
  const reportTab = useDetailReports(id);

  const [root, setRoot] = useState<HTMLElement | null>(null);
  const width = useElementWidth(root, props.width);
  const panels = usePanels();
  const mode = panelMode(width, panels.open);
  const isWide = mode !== 'tabs';
  const [tab, setTab] = useState<DetailTab>('notes');
  const shown = isWide ? 'notes' : tab;
  const [picked, setPicked] = useState<number>();
  const only = names.enabled ? picked : undefined;
  const { files, drop } = useSessionFiles(id, detail.attachments, () => root, detail.attachmentsDeleting);

  const speakers = useMemo(() => speakersOf(transcript.turns, names), [transcript.turns, names]);
  const hasLines = transcript.turns.length > 0 && !pendingTranscript(detail);
  const { processing } = session;
  const isMoving = processing !== undefined && processingCopy(processing)?.moving === true;
  const hasNotes = notes.length > 0 || session.summary !== undefined;

  function showTranscript() {
    if (!isWide) setTab('transcript');
    else if (panels.open.includes('transcript')) panels.show('transcript');
    else panels.toggle('transcript');
  }
  const bringForward = useEffectEvent(showTranscript);
  const toName = useWaitingSpeaker(id);
  const isMeasured = width > 0;
  useEffect(() => {
    if (toName && isMeasured) bringForward();
  }, [toName, isMeasured]);

  useDetailKeys(root, {
    copyNotes() {
      const isReady = hasNotes && !(processing && (notes.length === 0 || isMoving));
      if (isReady) commands.copy(session, 'notes', { detail, names, only });
    },
    toggleTranscript: () => (isWide ? panels.toggle('transcript') : setTab('transcript')),
  });

  const inFront = mode === 'columns' || panels.focus === 'transcript';
  const seesTranscript = isWide ? panels.open.includes('transcript') && inFront : tab === 'transcript';
  const transcriptPlace = useContentEngagement(id, 'transcript', hasLines && seesTranscript);
  const hasSummary =
    notes.some(({ isSummary, text }) => isSummary && text?.trim()) || session.summary?.trim();
  const summaryPlace = useContentEngagement(id, 'summary', shown === 'notes' && !processing && !!hasSummary);

  const copy = { detail, names, say: commands.say };
  const copyTranscript = hasLines && <CopyTranscript {...copy} only={only} />;
  const transcriptView = (
    <div ref={transcriptPlace}>
      <TranscriptView
        detail={detail}
        starting={starting}
        names={names}
        audio={audio}
        selected={only}
        onSelect={setPicked}
        copy={isWide ? undefined : copyTranscript}
      />
    </div>
  );
  const followUpsView = (
    <FollowUpsView
      sessionId={id}
      todos={followUps}
      withAutomations={withAutomations}
      notesPending={!hasNotes}
      beside={beside}
    />
  );
  const views: Record<DetailTab, () => ReactNode> = {
    notes: () => (
      <>
        <NotesView
          detail={detail}
          names={names}
          typed={typed}
          starting={starting}
          tools={<CopyNotes {...copy} />}
        />
        <div className={styles.attachments}>
          <SessionAttachments files={files} />
        </div>
      </>
    ),
    transcript: () => transcriptView,
    'follow-ups': () => followUpsView,
  };
  const panelSpecs: PanelSpec[] = [
    {
      id: 'transcript',
      label: t('sessions.tabs.transcript'),
      hint: audio && t('sessions.follows-playback'),
      tools: copyTranscript,
      body: transcriptView,
    },
    {
      id: 'follow-ups',
      label: t('sessions.tabs.follow-ups'),
      count: followUps.data?.length,
      body: (
        <div className={styles.followUps}>
          {followUpsView}
          <SpeakerList names={speakers} />
        </div>
      ),
    },
  ];

  const actions = { detail, names, commands, share, only };
  const head = (
    <DetailHead session={session} speakers={speakers} audio={isWide ? audio : undefined} share={share} />
  );
  return (
    <section
      ref={setRoot}
      className={styles.detail}
      aria-label={session.title}
      data-wide={isWide || undefined}
      {...drop.handlers}
    >
      <DetailToolbar edge={edge}>
        <DetailActions
          specific={
            isWide && <PanelToggles panels={panelSpecs} open={panels.open} onToggle={panels.toggle} />
          }
          ask={
            <AskSession
              item={sessionTarget(session)}
              disabledReason={transcript.turns.length === 0 ? t('sessions.no-transcript') : undefined}
              onAsk={onAsk}
              onSendTo={onSendTo}
            />
          }
          share={<ShareSession {...actions} />}
          more={<MoreOfSession {...actions} />}
        />
      </DetailToolbar>
      <SeekContext value={audio?.playFrom}>
        <YourNotesContext value={useYourNotes(session)}>
          <div className={styles.columns}>
            <div className={styles.main}>
              {isWide && <div className={styles.column}>{head}</div>}
              <div className={styles.scroller}>
                <div className={styles.column}>
                  {!isWide && head}
                  {!isWide && (
                    <ViewTabs
                      audio={audio}
                      shown={tab}
                      followUps={followUps.data?.length}
                      onShow={(next) => {
                        setTab(next);
                        reportTab(next);
                      }}
                    />
                  )}
                  <div ref={summaryPlace} className={styles.view}>
                    {views[shown]()}
                  </div>
                </div>
              </div>
            </div>
            {isWide && (
              <PanelColumns
                mode={mode}
                panels={panelSpecs}
                open={panels.open}
                focus={panels.focus}
                onFocus={panels.show}
                onClose={panels.toggle}
              />
            )}
          </div>
        </YourNotesContext>
      </SeekContext>
      {drop.overlay}
      {share && <ShareLinkNotice share={share} />}
    </section>
  );
}

interface ViewTabsProps {
  audio?: SessionAudio;
  shown: DetailTab;
  /** How many there are, once it is known. */
  followUps?: number;
  onShow: (tab: DetailTab) => void;
}

/** Stays in sight while the view below it scrolls, as a transcript does that follows what is heard. */
function ViewTabs({ audio, shown, followUps, onShow }: ViewTabsProps) {
  return (
    <div className={styles.tabs}>
      {audio && <PlayerBar audio={audio} />}
      <SegmentedControl
        label={t('sessions.session')}
        options={[
          { value: 'notes', label: t('sessions.tabs.notes') },
          { value: 'transcript', label: t('sessions.tabs.transcript') },
          { value: 'follow-ups', label: t('sessions.tabs.follow-ups'), count: followUps },
        ]}
        value={shown}
        onChange={(next) => next !== shown && onShow(next)}
      />
    </div>
  );
}

/** Another screen may have asked to hear the session from some moment on: now, and not once it has a recording. */
function useMomentToPlay(sessionId: string, playFrom: ((ms: number) => void) | undefined) {
  const waiting = useWaitingMoment(sessionId);
  const play = useEffectEvent((atMs: number) => playFrom?.(atMs));
  useEffect(() => {
    const moment = waiting && takeMoment(sessionId);
    if (moment !== undefined) play(moment);
  }, [waiting, sessionId]);
}
