/*
 * Draws the bar above a chat, in one form for the middle page and one for a pane. Both take their
 * title and origin from the same two functions, so a chat is named alike in either place. New
 * topics, expanding and closing are only asked for through callbacks; a button whose optional
 * callback is missing is mostly left out.
 */
import { SCHEDULED_TASKS } from '../../../../main/account/feature-flags.ts';
import { RightColumnToggle } from '../../../conversation/page/conversation-page.tsx';
import type { RightColumn } from '../../../conversation/page/use-right-column.ts';
import { Toolbar } from '../../../kit/columns/toolbar.tsx';
import { IconButton } from '../../../kit/controls/icon-button.tsx';
import { AboutLine, ThreadBack } from '../../../kit/detail-head/thread-back.tsx';
import type { About } from '../../../kit/detail-head/way-back.ts';
import { usePageTitle } from '../../../kit/page/page-title.tsx';
import { useExperiments } from '../../../kit/status/experiments.ts';
import { t } from '../../../kit/translator.ts';
import { useMeetingOf } from '../meeting-cites.tsx';
import type { ChatPane } from '../noriva-view-props.ts';
import type { ChatPage } from '../use-chat-page.ts';
import styles from './chat-head.module.css';
import { ThreadMenu } from './thread-menu.tsx';

export function PageHead({ page, column }: { page: ChatPage; column: RightColumn<never> }) {
  const { back, onTopic, onOpenAutomations } = page.props;
  const { isTopic, isGone } = page.shown;
  // Compared with true, so a flag that is missing or not loaded counts as off.
  const hasAutomations = useExperiments().flags[SCHEDULED_TASKS] === true;
  const title = titleOf(page);
  const from = originOf(page);
  usePageTitle(title);

  // What was asked is forgotten before the window is told, since the callback may replace this
  // chat.
  function newTopic() {
    page.handedIn.forgetAsked();
    onTopic?.('new');
  }

  const actions = (
    <>
      {hasAutomations && onOpenAutomations && (
        <IconButton icon="scheduled" label={t('chat.automations')} onClick={onOpenAutomations} />
      )}
      {!isTopic && <IconButton icon="newChat" label={t('chat.new-topic')} onClick={newTopic} />}
      <ThreadMenu page={page} />
      <RightColumnToggle column={column} />
    </>
  );
  // A topic with a way back shows just that and its title. Otherwise the heading may have a second
  // line: the origin of the topic, or the plain word for one. The main chat and a topic that is
  // gone get no second line.
  return (
    <Toolbar actions={actions}>
      {isTopic && back ? (
        <ThreadBack back={back} title={title} />
      ) : (
        <div className={styles.lines}>
          <h2 title={title}>{title}</h2>
          {isTopic && !isGone && (from ? <AboutLine about={from} /> : <p>{t('chat.topic')}</p>)}
        </div>
      )}
    </Toolbar>
  );
}

/**
 * The line under the title names the item that the pane is about, marked live while its meeting is
 * being noted. Without an item it falls back to the origin, as on the page.
 */
export function PaneHead({ page, pane }: { page: ChatPage; pane: ChatPane }) {
  const { about, inTab, onNewTopic, onExpand, onClose } = pane;
  // The hook has to run with each drawing, so an item that isn't a session passes undefined, which
  // yields no meeting.
  const isLive = useMeetingOf(about?.item.kind === 'session' ? about.item.id : undefined) !== undefined;
  const line = about ? { ...about, live: isLive } : originOf(page);
  const title = titleOf(page);

  function newTopic() {
    page.handedIn.forgetAsked();
    onNewTopic?.();
  }

  const actions = (
    <>
      {onNewTopic && <IconButton icon="newChat" label={t('chat.new-topic-about')} onClick={newTopic} />}
      <ThreadMenu page={page} />
      <IconButton icon="expand" label={t('agent.open-middle')} onClick={onExpand} />
      {onClose && <IconButton icon="close" label={t('agent.close')} onClick={onClose} />}
    </>
  );
  return (
    <Toolbar actions={actions}>
      <div className={styles.lines}>
        {!inTab && <h2 title={title}>{title}</h2>}
        {line && <AboutLine about={line} />}
      </div>
    </Toolbar>
  );
}

/**
 * An empty title falls through like a missing one: "" gives the label for a new topic, or the
 * plain one for a topic that is gone.
 */
function titleOf({ shown: { isTopic, isGone, record } }: ChatPage): string {
  return isTopic ? record?.title || t(isGone ? 'chat.topic' : 'chat.new-topic') : t('chat.main-chat');
}

/**
 * A to-do wins over an automation. The automation needs both its id on the record and a callback
 * from the window; else there is no origin.
 */
function originOf({ props: { fromTodo, fromAutomation }, shown: { record } }: ChatPage): About | undefined {
  return fromTodo ?? (record?.automationId ? fromAutomation?.(record.automationId, record.title) : undefined);
}
