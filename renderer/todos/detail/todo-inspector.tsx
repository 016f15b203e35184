/*
 * Shows one to-do in full and writes the changes made to it. The detail is read by id, and
 * `useOwnChanges` turns its item into the one that is drawn, along with the `save` that the body's
 * fields use. Requests made here go through `run`, so a failure is shown in one place, while
 * ticking, copying, sharing and deleting are left to the caller. A to-do of type share shows only
 * its provenance in place of the body, and a failed read replaces the whole page with an error.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { TODO_ATTACHMENTS } from '../../../main/account/feature-flags.ts';
import { MAX_TITLE } from '../../../main/bridge/limits.ts';
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryTodo, TodoDetail } from '../../../main/library/todos/todo.ts';
import { useTodoAttach } from '../../attachments/use-todo-attach.ts';
import { useTodoFiles } from '../../attachments/use-todo-files.ts';
import { useApi } from '../../kit/api.tsx';
import { Toolbar } from '../../kit/columns/toolbar.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import { ThreadBack } from '../../kit/detail-head/thread-back.tsx';
import type { Back } from '../../kit/detail-head/way-back.ts';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { PageNotice } from '../../kit/feedback/page-notice.tsx';
import { shortcutLabel } from '../../kit/formats/shortcut-label.ts';
import { usePageNotice } from '../../kit/page/page-notice.ts';
import { useStaysForWords } from '../../kit/page/use-stays-for-words.ts';
import type { Elsewhere } from '../../kit/platform.ts';
import { EditableText } from '../../kit/properties/editable-text.tsx';
import { useElementWidth } from '../../kit/right-column/use-element-width.ts';
import type { CopyNotice } from '../../kit/sessions/copy-session-link.ts';
import { openAtMoment } from '../../kit/sessions/waiting-moment.ts';
import { useExperiments } from '../../kit/status/experiments.ts';
import type { RecipientPick } from '../../kit/threads/recipients.ts';
import { t } from '../../kit/translator.ts';
import type { HandedTodo } from '../../work/hand-off/hand-off.ts';
import { useChatOfTodo } from '../model/todo-chats.ts';
import { ProposalRow } from '../owner/proposal-row.tsx';
import { SourceContext } from '../source/source-context.tsx';
import { showsSourceContext } from '../source/source-window.ts';
import type { NoticeBoard } from '../writes/use-list-notice.ts';
import { CheckCircle } from './check-circle.tsx';
import { TodoHeadActions } from './head/todo-head-actions.tsx';
import { InspectorFrame } from './inspector-frame.tsx';
import { useOwnChanges } from './own-changes.ts';
import { Provenance } from './provenance.tsx';
import { RefusedLine } from './refused-line.tsx';
import { ParentRow, Subtasks } from './subtasks/subtasks.tsx';
import { TodoBody } from './todo-body.tsx';
import { useTodoDetail } from './use-todo-detail.ts';

/** What a to-do's detail may ask of whoever shows it. */
export interface TodoActions {
  onOpenSession: (sessionId: string, how?: Elsewhere) => void;
  /** Opens this to-do in another tab or window. */
  onOpenElsewhere?: (how: Elsewhere) => void;
  onAsk?: (item: AskItem) => void;
  onSendTo?: (items: AskItem[], pick: RecipientPick) => void;
  onHandOff?: (provider: ConversationProvider, handed: HandedTodo) => Promise<unknown>;
  /** Writes a message first. */
  onWrite?: (item: AskItem, provider?: ConversationProvider) => void;
  /**
   * Searched for the chat that belongs to a to-do, both for the head and for each subtask.
   */
  conversations: readonly AgentConversationRow[];
  onOpenChat: (chat: { sessionId: string; provider: string }, item: AskItem) => void;
  onRunAgain?: (item: AskItem) => void;
}

export interface TodoInspectorProps extends TodoActions {
  todo: LibraryTodo;
  /** Runs a request, and shows why it failed. */
  run: NoticeBoard['run'];
  /** What the list has yet to write. */
  toggling?: boolean;
  /**
   * Gets the state that is wanted, not the present one: true marks it as done.
   */
  onToggle: (done: boolean) => void;
  onCopy: () => void;
  onCopyFailed: () => void;
  onShareWith: (detail: TodoDetail) => void;
  onDelete: () => void;
  onOpenTodo?: (id: string) => void;
  /** The list's way to tick a subtask, and what it has yet to write of it. */
  onToggleTodo?: (id: string, done: boolean) => void;
  /**
   * Undefined means that nothing is pending for that subtask, and its stored state counts.
   */
  togglingOf?: (id: string) => boolean | undefined;
  /**
   * Without it, Subtasks creates the new one itself.
   */
  onAddSubtask?: (parentId: string, title: string) => void;
  onClose?: () => void;
  back?: Back;
  /** What came of the last thing done, unless the list says it. */
  notice?: ReactNode;
  /** At its end. */
  children?: ReactNode;
}

/** Give it the to-do's id as its key: what it holds is about that one. */
export function TodoInspector(props: TodoInspectorProps) {
  const { todo, run, toggling, onToggle, onOpenSession, onClose, back, notice, children } = props;
  const { library } = useApi();
  const { detail, isRead, failure } = useTodoDetail(todo);
  const staysForWords = useStaysForWords(detail.item.state === 'dismissed');
  // Said where it is said of whatever can't be saved.
  useEffect(() => {
    // A promise that rejects at once makes `run` show this like any failed request. `run` has to
    // stay the same function between renders, or the message would be raised again each time it
    // changed.
    if (staysForWords) void run(() => Promise.reject(new Error(t('errors.gone'))));
  }, [staysForWords, run]);
  // State rather than a ref: setting it renders again, which gives the width hook an element to
  // measure. On the first render it is still null.
  const [root, setRoot] = useState<HTMLElement | null>(null);
  // While a notice about the link stands, it takes the place of `notice`. Only one with an error
  // gets a close button.
  const [linkNotice, sayLink] = usePageNotice<CopyNotice>(({ error }) => !error);
  const chatOf = useChatOfTodo(props.conversations);

  const { source } = detail;
  // The title goes around `save` and sends an update of its own; the body's fields use it.
  const { item, save } = useOwnChanges(detail.item, (patch) => run(() => library.updateTodo(todo.id, patch)));
  const isShare = item.type === 'share';
  // A pending tick wins over the stored state, false included: with `toggling` false, an item
  // stored as done shows as open.
  const done = toggling ?? item.state === 'done';
  // One answer steers two places: where the source gets its column, Provenance leaves out its row,
  // so that the source isn't shown twice.
  const hasOwnColumn = showsSourceContext(useElementWidth(root), source);

  // A flag that is missing counts as off, and a share takes no attachments whatever the flag says.
  const canAttach = useExperiments().flags[TODO_ATTACHMENTS] === true && !isShare;
  // Called even where attachments are off, with `enabled` saying so, because a hook can't be
  // skipped on some renders.
  const files = useTodoFiles(todo.id, { listed: item.attachments, enabled: canAttach });
  // The element is passed as a function, to be asked for when it is needed, since there is none
  // yet on the first render.
  const { handlers, overlay } = useTodoAttach(files, () => root);

  // Stands below all the hooks, so that they run in the same order with or without a failure.
  // While `staysForWords` holds, a failure doesn't replace the page, and its fields stay on
  // screen.
  if (failure && !staysForWords)
    return (
      <section aria-label={todo.title}>
        <Toolbar
          actions={onClose && <IconButton icon="close" label={t('common.close')} small onClick={onClose} />}
        >
          {back && <ThreadBack back={back} />}
        </Toolbar>
        <ErrorNotice {...failure} />
      </section>
    );

  // Built once for two places: it is all the content of a share, and the last part of the body for
  // any other to-do.
  const provenance = (
    <Provenance
      detail={detail}
      withoutSource={hasOwnColumn}
      partOf={<ParentRow todo={todo} onOpenTodo={props.onOpenTodo} />}
      onOpenSession={onOpenSession}
    />
  );

  // The body gets the detail with `item` put in, so that its fields agree with the title and the
  // circle; the note, the owner and the source still come from the detail. Where `props` are
  // spread, the named ones after them take precedence.
  return (
    <InspectorFrame
      ref={setRoot}
      label={item.title}
      handlers={handlers}
      overlay={overlay}
      back={back && <ThreadBack back={back} />}
      actions={
        <TodoHeadActions
          {...props}
          detail={detail}
          isRead={isRead}
          done={done}
          chat={chatOf(item)}
          onLinkCopied={sayLink}
        />
      }
      check={
        <CheckCircle
          done={done}
          label={t(done ? 'todos.reopen' : 'todos.mark-as-done')}
          hint={t(done ? 'todos.reopen-key' : 'todos.mark-as-done-key', { key: shortcutLabel('⌘↩') })}
          onToggle={() => onToggle(!done)}
        />
      }
      title={
        <EditableText
          label={t('todos.title-field')}
          maxLength={MAX_TITLE}
          value={item.title}
          onCommit={(title) => run(() => library.updateTodo(todo.id, { title }))}
        />
      }
      source={
        source &&
        hasOwnColumn && <SourceContext todoId={todo.id} source={source} onOpenSession={onOpenSession} />
      }
      notice={
        linkNotice ? (
          <PageNotice onClose={linkNotice.error ? () => sayLink() : undefined}>{linkNotice.text}</PageNotice>
        ) : (
          notice
        )
      }
      foot={children}
    >
      {item.isRefused && <RefusedLine onRetry={() => run(() => library.sendTodoAgain(todo.id))} />}
      {isShare ? (
        provenance
      ) : (
        <TodoBody
          detail={{ ...detail, item }}
          read={isRead}
          save={save}
          onOwner={(choice) => run(() => library.setTodoOwner(todo.id, choice))}
          files={files}
          subtasks={<Subtasks {...props} chatOf={chatOf} />}
          proposal={
            <ProposalRow
              todo={item}
              onOpenSession={(sessionId, atMs) => {
                // The moment is set before the session opens, so that it is there by then. The
                // test is against undefined because 0, the very start, is a moment too.
                if (atMs !== undefined) openAtMoment(sessionId, atMs);
                onOpenSession(sessionId);
              }}
            />
          }
          provenance={provenance}
        />
      )}
    </InspectorFrame>
  );
}
