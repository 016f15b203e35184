/*
 * Connects the composer to the chat that is shown: its draft, its placeholder, what it suggests
 * and what stands above it. Sending and stopping go to the page. While nothing has been said yet,
 * a start view is drawn above the field, and it can ask or send in the user's place. Once a turn
 * is seen to have arrived, the draft it came from is let go.
 */
import { useEffect } from 'react';
import { SCHEDULED_TASKS } from '../../../main/account/feature-flags.ts';
import type { AttachController } from '../../composer/attachments/attach-controller.ts';
import { ChatComposer } from '../../composer/chat-composer/chat-composer.tsx';
import { letGoOfArrived } from '../../composer/draft/message-drafts.ts';
import { useNextMessage } from '../../composer/suggestion/use-next-message.ts';
import { useMainChatChoice } from '../../conversation/main-chat/set-main-chat.ts';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import { useLiveMeeting } from '../../kit/live/live-meeting.ts';
import { offersWhatDidIMiss } from '../../kit/live/unseen-speech.ts';
import { useExperiments } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import { threadTrayRows } from '../../work/tray/rules/tray-entries.ts';
import { ChatStart } from '../start/chat-start.tsx';
import { useChatMention } from '../threads/use-chat-mention.ts';
import type { ChatPage } from './use-chat-page.ts';

export function PageComposer({ page, attach }: { page: ChatPage; attach: AttachController }) {
  const { props, shown, handedIn } = page;
  const { pane } = props;
  const { placeholder, quote, trailing } = page.followUps.composer;
  const isModifying = page.modified.planId !== undefined;
  // While a turn is pending the newest one is no longer the last word, so no suggestion is sought
  // for it.
  const suggestion = useNextMessage('noriva', page.turns.pending ? undefined : page.reports.newestTurn);
  const isAtStart = useIsAtStart(page);
  // The turn under way and the newest one are both watched, as a sent message may show up as
  // either.
  useArrived(shown.draftKey, page.reports.openTurn?.taskId);
  useArrived(shown.draftKey, page.reports.newestTurn?.id);
  const invitation = isModifying ? t('chat.placeholder-change') : t('agent.message-to', { agent: 'Noriva' });

  // While a plan is being changed, the field invites a change, takes the focus for that plan and
  // shows no suggestion. A chat that is gone disables it.
  return (
    <ChatComposer
      draftKey={shown.draftKey}
      // The caret stays while the main chat gets known, and while a new topic becomes its chat.
      fieldKey={props.openedAsMain && !pane ? 'noriva' : `scope:${shown.scope.key}`}
      session={shown.record?.id}
      busy={shown.isGone}
      disabled={shown.isGone}
      label={t('chat.message-noriva')}
      placeholder={placeholder ?? invitation}
      quote={quote}
      trailing={trailing}
      attach={attach}
      windowPaste={!pane}
      attachments={handedIn.attachments}
      offer={pane?.offer}
      autoFocus={props.draftOf !== undefined}
      focusFor={page.modified.planId}
      suggestion={isModifying ? undefined : suggestion}
      mention={useChatMention(page)}
      above={isAtStart ? (picks, ask) => <Start page={page} picks={picks} onAsk={ask} /> : undefined}
      onSend={page.sendComposed}
      onStop={page.stop}
      onConnectors={props.onOpenConnectors}
    />
  );
}

function useArrived(draftKey: string, taskId: string | undefined) {
  // Runs again when the draft or the id changes, and waits as long as there is no id.
  useEffect(() => {
    if (taskId !== undefined) letGoOfArrived(draftKey, taskId);
  }, [draftKey, taskId]);
}

/** Whether nothing has been said, and on the main page no agent has anything to show. */
function useIsAtStart({ props, shown, turns, conversations, members }: ChatPage): boolean {
  const mainMayBeEmpty = useMainChatChoice();
  // A chat without an id is empty. The main chat counts as empty only if its record says false
  // outright: when hasMessages is undefined, it isn't known, and the start stays away.
  const isEmpty =
    shown.id === undefined || (shown.isMain && mainMayBeEmpty && shown.record?.hasMessages === false);
  // Until the list is ready a missing id proves nothing, and a pending turn means that something
  // has been said.
  if (shown.list.status !== 'ready' || !isEmpty || turns.pending) return false;
  // A pane skips the look at the agents' rows, which matter on the main page only.
  return props.pane !== undefined || threadTrayRows(conversations, members, Date.now()).length === 0;
}

interface StartProps {
  page: ChatPage;
  picks: readonly AskItem[];
  onAsk: (question: string) => void;
}

/**
 * What is offered depends on the picked items. A to-do among them hides the start altogether, even
 * next to a session.
 */
function Start({ page, picks, onAsk }: StartProps) {
  const scheduledTasks = useExperiments().flags[SCHEDULED_TASKS] === true;
  const { meeting, unseen } = useLiveMeeting();
  if (picks.some(({ kind }) => kind === 'todo')) return null;
  const sessions = picks.filter(({ kind }) => kind === 'session');
  // The key makes a new start view when the flag flips, so no state is carried over. With no
  // meeting the state test passes, but no session's id equals undefined, so live is still false.
  return (
    <ChatStart
      key={String(scheduledTasks)}
      scheduledTasks={scheduledTasks}
      session={sessions.length > 0}
      live={meeting?.state !== 'ended' && sessions.some(({ id }) => id === meeting?.sessionId)}
      missed={meeting !== null && offersWhatDidIMiss(meeting, unseen)}
      onAsk={onAsk}
      // A failure shows on its turn.
      onSend={(text) => void page.send(page.shown.id, text).catch(() => {})}
    />
  );
}
