/*
 * Fills the right end of a to-do's head with copy, ask, share and more buttons, and a close button
 * where closing is possible. The share and more menus are built from one shared context and one
 * set of actions, and differ only in the groups they show. The copy button fetches the to-do anew
 * when pressed, so it doesn't depend on the detail having been read.
 */
import { SESSION_SHARE } from '../../../../main/account/feature-flags.ts';
import type { TodoDetail } from '../../../../main/library/todos/todo.ts';
import { CopyButton } from '../../../conversation/reply-tools/copy-button.tsx';
import { useApi } from '../../../kit/api.tsx';
import { writeClip } from '../../../kit/clips/clip.ts';
import { todoClipOf } from '../../../kit/clips/todo-clip.ts';
import { IconButton } from '../../../kit/controls/icon-button.tsx';
import { DetailActions } from '../../../kit/detail-head/detail-actions.tsx';
import { ShareButton } from '../../../kit/detail-head/share-button.tsx';
import { shortcutLabel } from '../../../kit/formats/shortcut-label.ts';
import { type CopyNotice, copyLinkNotice } from '../../../kit/sessions/copy-session-link.ts';
import { useContextLayer } from '../../../kit/status/context-layer.ts';
import { useExperiments } from '../../../kit/status/experiments.ts';
import { t } from '../../../kit/translator.ts';
import type { TodoChat } from '../../../work/todo-chat/todo-chat.ts';
import {
  chooseTodo,
  type TodoMenuActions,
  type TodoMenuContext,
  type TodoMenuGroup,
  todoMenu,
} from '../../menu/todo-menu.ts';
import type { TodoInspectorProps } from '../todo-inspector.tsx';
import { AskSlot } from './ask-slot.tsx';
import { MenuButton } from './menu-button.tsx';

interface TodoHeadActionsProps extends TodoInspectorProps {
  detail: TodoDetail;
  isRead: boolean;
  /** As it is shown. */
  done: boolean;
  chat?: TodoChat;
  /**
   * Called without a notice when copying begins, then with the one that tells how it went.
   */
  onLinkCopied: (notice?: CopyNotice) => void;
}

const SHARE: readonly TodoMenuGroup[] = ['share'];
/**
 * Together with SHARE this splits the menu between two buttons; a group named in neither can't be
 * reached from here.
 */
const MORE: readonly TodoMenuGroup[] = ['open', 'state', 'delete'];

export function TodoHeadActions(props: TodoHeadActionsProps) {
  const { todo, detail, isRead, done, onClose, onLinkCopied, run } = props;
  const api = useApi();
  const { phase4 } = useContextLayer();
  const canShareSessions = useExperiments().flags[SESSION_SHARE] === true;
  const { id } = todo;
  const { source, item } = detail;
  // The state on screen wins over the stored one. A stored done that is already shown as not done
  // becomes open; a state other than done is kept as it is.
  const shownState = done ? 'done' : item.state === 'done' ? 'open' : item.state;

  // Decides what the menus offer. A session link needs the flag, a detail that has been read and a
  // source to point to.
  const context: TodoMenuContext = {
    todos: [{ ...item, state: shownState }],
    canOpenElsewhere: props.onOpenElsewhere !== undefined,
    canOpenSession: true,
    shareWith: phase4,
    copySessionLink: canShareSessions && isRead && source !== undefined,
    copyTodo: true,
  };
  // Handlers for both menus. Those that come from optional props may be undefined.
  const actions: TodoMenuActions = {
    open: props.onOpenElsewhere,
    openSession: () => item.sourceSessionId && props.onOpenSession(item.sourceSessionId),
    // Toggles from the state as shown, so a second choice made before the list catches up reverses
    // the first.
    toggleDone: () => props.onToggle(!done),
    copyTodo: props.onCopy,
    delete: props.onDelete,
    // Until the detail has been read it may be incomplete, so the whole to-do is fetched first;
    // run wraps the wait as well as the sharing.
    shareWith: () => run(async () => props.onShareWith(isRead ? detail : await api.library.getTodo(id))),
    async copySessionLink() {
      onLinkCopied();
      // The test repeats the one in the context because source is optional in its type.
      if (source) onLinkCopied(await copyLinkNotice(api, source.sessionId, source.offsetMs));
    },
  };
  // Entries and choice use the same context, so a chosen id is interpreted under the conditions it
  // was offered in.
  const menu = (groups: readonly TodoMenuGroup[]) => ({
    items: () => todoMenu(context, groups),
    onChoose: (chosen: string) => chooseTodo(chosen, context, actions),
  });

  return (
    <>
      <DetailActions
        specific={
          <CopyButton
            label={t('todos.copy-todo-key', { key: shortcutLabel('⌘C') })}
            copy={() => writeClip(api.library.getTodo(id).then((newest) => todoClipOf(api, newest)))}
            onFail={props.onCopyFailed}
          />
        }
        ask={<AskSlot {...props} item={{ kind: 'todo', id, title: item.title }} />}
        share={<MenuButton {...menu(SHARE)}>{(open) => <ShareButton onClick={open} />}</MenuButton>}
        more={
          <MenuButton {...menu(MORE)}>
            {(open) => <IconButton icon="menuDots" label={t('todos.more')} opens="menu" onClick={open} />}
          </MenuButton>
        }
      />
      {onClose && <IconButton icon="close" label={t('common.close')} onClick={onClose} />}
    </>
  );
}
