import type { ReactNode } from 'react';
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { SectionStart } from '../../kit/feedback/section-start.tsx';
import { MultiPlaceholder } from '../../kit/lists/multi-placeholder.tsx';
import { useUnlessTyping } from '../../kit/page/use-unless-typing.ts';
import { isLocalUpload } from '../../kit/sessions/local-upload.ts';
import { t } from '../../kit/translator.ts';
import type { SessionCommands } from '../commands/use-session-commands.tsx';
import { SessionDetailPane } from '../detail/session-detail-pane.tsx';
import type { Beside, SessionOpeners } from '../detail/session-openers.ts';
import { LiveMeetingView } from '../live/live-meeting-view.tsx';
import type { LiveMeetingOpeners } from '../live/live-openers.ts';
import { ProcessingState } from '../processing/processing-state.tsx';
import type { SessionList } from './use-session-list.ts';

interface SelectedSessionProps extends Pick<SessionOpeners, 'onAsk' | 'onSendTo'>, LiveMeetingOpeners {
  list: SessionList;
  commands: SessionCommands;
  id: string | undefined;
  /** How many are selected. */
  count: number;
  /** It is the meeting under way. */
  isLive: boolean;
  beside?: Beside;
}

const NO_TAGS: readonly string[] = [];

/** What the list is at. */
export function SelectedSession(props: SelectedSessionProps) {
  const { list, commands, id, count, isLive, beside } = props;
  const { onAsk, onSendTo, onAskQuestion, onOpenSettings } = props;
  const { meeting, failure } = list;
  const wasLive = useUnlessTyping(isLive);
  // The others may hang up in the middle of a note.
  const isNoted = isLive || (wasLive && id === meeting?.sessionId);
  if (isNoted && meeting) {
    const openers = { onAsk, onSendTo, onAskQuestion, onOpenSettings };
    return <LiveMeetingView key={meeting.meetingId} {...openers} meeting={meeting} failure={failure} />;
  }
  if (count > 1) {
    return (
      <Placeholder label={t('sessions.selected-label')}>
        <MultiPlaceholder>
          {t('sessions.selected', { sessions: t('sessions.count', { count }) })}
        </MultiPlaceholder>
      </Placeholder>
    );
  }
  if (id === undefined) return <NoSession list={list} />;
  const row = list.all.find((session) => session.id === id);
  if (isLocalUpload(id)) {
    return (
      <Placeholder label={t('sessions.session')}>
        {row?.processing && <ProcessingState processing={row.processing} />}
      </Placeholder>
    );
  }
  return (
    <SessionDetailPane
      key={id}
      sessionId={id}
      meeting={failure ? undefined : meeting}
      tags={row?.tags ?? NO_TAGS}
      pinned={row?.pinned === true}
      commands={commands}
      onAsk={onAsk}
      onSendTo={onSendTo}
      beside={beside}
    />
  );
}

function NoSession({ list: { read, all, meetingAlone } }: { list: SessionList }) {
  const isEmpty = read.status === 'ready' && all.length === 0 && !meetingAlone;
  return (
    <>
      <Toolbar>{null}</Toolbar>
      {isEmpty && (
        <SectionStart icon="sessions" title={t('sessions.empty.title')}>
          {t('sessions.empty.body')}
        </SectionStart>
      )}
    </>
  );
}

function Placeholder({ label, children }: { label: string; children: ReactNode }) {
  return (
    <section aria-label={label}>
      <Toolbar>{null}</Toolbar>
      {children}
    </section>
  );
}
