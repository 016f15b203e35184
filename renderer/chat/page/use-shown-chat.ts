import { useEffect, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import type { LibrarySession } from '../../../main/library/records/library-session.ts';
import { moveWholeDraft } from '../../composer/draft/move-whole-draft.ts';
import { norivaDraftKey } from '../../composer/draft/unsent-drafts.ts';
import { useApi } from '../../kit/api.tsx';
import { ofSession } from '../../kit/data/library-changes.ts';
import { useChats } from '../../kit/data/library-lists.ts';
import { useAsync } from '../../kit/data/use-cached.ts';
import { t } from '../../kit/translator.ts';
import type { NorivaViewProps } from './noriva-view-props.ts';
import { type PinScope, scopeAt, shownChatOf, withAssigned, withRenamed } from './shown-chat.ts';

const NO_CHATS: readonly LibraryChat[] = [];

export type ChatOnScreen = ReturnType<typeof useShownChat>;

/** The chat on screen among the account's chats, and the way from a new topic into the chat that it becomes. */
export function useShownChat(props: NorivaViewProps) {
  const { topic, pane, draftOf } = props;
  const { onTopic } = props.ifStillHere ?? props;
  const { chat } = useApi();
  const list = useChats();
  const chats = list.data ?? NO_CHATS;
  const shown = useMemo(() => shownChatOf({ topic, pane, draftOf }, chats), [topic, pane, draftOf, chats]);
  // An automation's runs, for one, are in no list.
  const unlisted = useSessionRead(list.data && !shown.record ? shown.id : undefined);
  const isGone = !shown.record && unlisted.message === t('errors.gone');
  const record: LibraryChat | undefined = shown.record ?? unlisted.data?.session;

  const route = shown.id ?? shown.draftKey;
  const [lastScope, setScope] = useState<PinScope>({ route, key: 0 });
  const scope = scopeAt(lastScope, route);
  if (scope !== lastScope) setScope(scope);
  useEffect(() => chat.onRenamed((names) => setScope((now) => withRenamed(now, names))), [chat]);

  function ensureListed(sessionId: string) {
    if (!chats.some(({ id }) => id === sessionId)) list.reload();
  }

  /**
   * Moves the page into the chat that its message made, in one go with what was written on since: the next letter must
   * not stand in the next new thread.
   */
  function enter(sessionId: string) {
    flushSync(() => {
      setScope((now) => withAssigned(now, scope.key, sessionId));
      // What was begun in a pane keeps its draft's key.
      if (!pane && shown.draftId === undefined) moveWholeDraft(shown.draftKey, norivaDraftKey(sessionId));
      onTopic?.(sessionId, shown.draftId);
    });
  }

  function onSent(sessionId: string) {
    ensureListed(sessionId);
    if (shown.id === undefined) enter(sessionId);
  }

  return { ...shown, record, isGone, list, chats, scope, ensureListed, enter, onSent };
}

export function useSession(sessionId: string | undefined): LibrarySession | undefined {
  return useSessionRead(sessionId).data?.session;
}

function useSessionRead(sessionId: string | undefined) {
  const { library } = useApi();
  return useAsync(
    async () => (sessionId === undefined ? undefined : library.getSession(sessionId)),
    `session:${sessionId ?? 'none'}`,
    sessionId === undefined ? [] : ['events', 'sessions'],
    sessionId === undefined ? undefined : ofSession(sessionId),
  );
}
