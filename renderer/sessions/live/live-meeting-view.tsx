import { useEffect, useState } from 'react';
import type { Processing } from '../../../main/library/records/library-session.ts';
import { useApi } from '../../kit/api.tsx';
import { SegmentedControl } from '../../kit/controls/segmented-control.tsx';
import { useStore } from '../../kit/data/store.ts';
import { useAsync } from '../../kit/data/use-cached.ts';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import type { MeetingFacts } from '../../kit/live/live-meeting.ts';
import { liveTitle } from '../../kit/live/live-title.ts';
import { LiveRing } from '../../kit/marks/live-ring.tsx';
import { usePageTitle } from '../../kit/page/page-title.tsx';
import { useElementWidth } from '../../kit/right-column/use-element-width.ts';
import { t } from '../../kit/translator.ts';
import { SessionAttachments } from '../attachments/session-attachments.tsx';
import { useSessionFiles } from '../attachments/use-session-files.ts';
import { LiveHead, LiveToolbar } from './live-head.tsx';
import styles from './live-meeting-view.module.css';
import { LiveNotes } from './live-notes.tsx';
import type { LiveMeetingOpeners } from './live-openers.ts';
import { askedTab, forgetLiveTab } from './live-tab.ts';
import { LiveTranscript } from './live-transcript.tsx';

/** From this width on, notes and transcript stand side by side. */
const COLUMNS_FROM = 820;

interface LiveMeetingViewProps extends LiveMeetingOpeners {
  meeting: MeetingFacts;
  /** Its upload failed. */
  failure?: Processing;
}

/** A meeting while it is noted, and until its session takes over. Make a new one for each meeting. */
export function LiveMeetingView(props: LiveMeetingViewProps) {
  const { meeting, failure, onAskQuestion } = props;
  const { sessionId, state, liveText, paused } = meeting;
  const title = liveTitle(meeting);
  usePageTitle(title);
  const item: AskItem | undefined = sessionId ? { kind: 'session', id: sessionId, title } : undefined;

  const [root, setRoot] = useState<HTMLElement | null>(null);
  const isWide = useElementWidth(root) >= COLUMNS_FROM;
  const [tab, setTab] = useLiveTab(meeting.meetingId);
  const { files, drop } = useMeetingFiles(sessionId, () => root);
  const hears = state !== 'ended' && liveText && !paused;

  return (
    <section ref={setRoot} className={styles.view} aria-label={title} {...drop.handlers}>
      <LiveToolbar {...props} item={item} />
      {!isWide && <LiveHead meeting={meeting} />}
      {!isWide && (
        <div className={styles.tabs}>
          <SegmentedControl
            label={t('live-meeting.tabs-label')}
            options={[
              { value: 'notes', label: t('live-meeting.notes') },
              {
                value: 'transcript',
                label: t('live-meeting.transcript'),
                trailing: hears && <LiveRing still />,
              },
            ]}
            value={tab}
            onChange={setTab}
          />
        </div>
      )}
      <div className={styles.columns} data-wide={isWide || undefined}>
        <div className={styles.notes} hidden={!isWide && tab !== 'notes'}>
          {isWide && <LiveHead meeting={meeting} />}
          <LiveNotes meeting={meeting} failure={failure}>
            {sessionId && <SessionAttachments files={files} />}
          </LiveNotes>
        </div>
        <div className={styles.panel} hidden={!isWide && tab !== 'transcript'}>
          {isWide && (
            <header className={styles.panelHead}>
              <strong>{t('live-meeting.transcript')}</strong>
              {hears && <LiveRing still />}
            </header>
          )}
          <LiveTranscript
            meeting={meeting}
            shown={isWide || tab === 'transcript'}
            onShow={() => setTab('transcript')}
            onAskMissed={
              item && onAskQuestion && (() => onAskQuestion(item, t('live-meeting.what-did-i-miss')))
            }
          />
        </div>
      </div>
      {drop.overlay}
    </section>
  );
}

/** Another screen, or the floating panel, may have asked for one of them; before this one was shown, too. */
function useLiveTab(meetingId: string) {
  const request = useStore(askedTab);
  const asked = request?.meetingId === meetingId ? request.tab : undefined;
  const [tab, setTab] = useState(asked ?? 'notes');
  useEffect(() => {
    if (!request) return;
    if (asked) setTab(asked);
    forgetLiveTab();
  }, [request, asked]);
  return [tab, setTab] as const;
}

const NO_FILES = { files: [], deleting: 0 };

/** The meeting's attachments. They belong to its session, which is made a moment after it began. */
function useMeetingFiles(sessionId: string | undefined, root: () => Element | null) {
  const { library } = useApi();
  const { data = NO_FILES } = useAsync(
    async () => (sessionId ? library.sessionAttachments(sessionId) : NO_FILES),
    `live-attachments:${sessionId ?? ''}`,
    ['files'],
  );
  return useSessionFiles(sessionId, data.files, root, data.deleting);
}
