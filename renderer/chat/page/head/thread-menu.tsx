/*
 * Draws the menu of a chat behind its dots button: stop the reply, make this the main chat, delete
 * the conversation. Which entries appear depends on the record and on what the window allows, and
 * each pick closes the menu before it acts.
 */
import { useMainChatChoice, useSetMainChat } from '../../../conversation/main-chat/set-main-chat.ts';
import { IconButton } from '../../../kit/controls/icon-button.tsx';
import { Popover } from '../../../kit/layers/popover.tsx';
import { MenuAction } from '../../../kit/menus/menu-rows.tsx';
import { mayBeMainChat } from '../../../kit/threads/main-chat.ts';
import { t } from '../../../kit/translator.ts';
import type { ChatPage } from '../use-chat-page.ts';

export function ThreadMenu({ page: { shown, props, stop, isReplying } }: { page: ChatPage }) {
  const anyMayBeMain = useMainChatChoice();
  const setMainChat = useSetMainChat();
  const { record, isMain } = shown;
  // Stands after the hooks, which must run in the same order with each drawing. A chat without a
  // record has no menu.
  if (!record) return null;

  const thread = { sessionId: record.id, title: record.title };
  const maySetMain = anyMayBeMain && !isMain && mayBeMainChat(record);
  // The main chat can't be deleted from here; undefined removes the entry along with the rule
  // above it.
  const onDelete = isMain ? undefined : props.onDeleteThread;

  function items(close: () => void) {
    // The action is optional because there may be nothing to stop. That entry then stays visible
    // but disabled.
    const closing = (action?: () => void) => () => {
      close();
      action?.();
    };
    return (
      <>
        <MenuAction disabled={!stop} onPick={closing(stop)}>
          {t('agent.stop')}
        </MenuAction>
        {maySetMain && (
          <>
            <hr />
            <MenuAction onPick={closing(() => setMainChat(thread))}>{t('main-chat.set')}</MenuAction>
            {onDelete && <hr />}
          </>
        )}
        {onDelete && (
          <MenuAction
            onPick={closing(() =>
              onDelete({ ...thread, running: false, ...(isReplying && { continues: true }) }),
            )}
          >
            {t('sidebar.delete-conversation')}
          </MenuAction>
        )}
      </>
    );
  }

  return (
    <Popover
      kind="menu"
      label={t('agent.more')}
      trigger={({ open, toggle }) => (
        <IconButton icon="menuDots" label={t('agent.more')} opens="menu" expanded={open} onClick={toggle} />
      )}
    >
      {items}
    </Popover>
  );
}
