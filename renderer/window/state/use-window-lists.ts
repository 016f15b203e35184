/**
 * The lists that the sidebar and the screens share. Each is worked out again only when what it is made of has changed,
 * and stays the same list while it says the same: thousands of rows hang on it.
 */
import { useEffect, useMemo, useSyncExternalStore } from 'react';
import type { CoreStatus } from '../../../main/agents/daemon/core-status.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import { withTasklessRequests } from '../../../main/shell/attention/asking.ts';
import { agentDraftKey } from '../../composer/draft/draft-keys.ts';
import { draftKeys, subscribeDrafts } from '../../composer/draft/draft-store.ts';
import { norivaDraftKey } from '../../composer/draft/unsent-drafts.ts';
import { useSame } from '../../kit/data/use-same.ts';
import {
  askedThreadOnScreen,
  settleAskedThreads,
  withAskedThreads,
} from '../../kit/threads/asked-threads.ts';
import { isListedConversation } from '../../kit/threads/conversation-rows.ts';
import { type MainChat, mainChatOf } from '../../kit/threads/main-chat.ts';
import type { ListedChat } from '../../kit/threads/recent-threads.ts';
import {
  isHandedOver,
  listedTopics,
  splitChats,
  type TodoRow,
  todoRowOf,
  useOpenedTopics,
  workingTopics,
} from '../../kit/threads/topics.ts';
import type { Threads } from '../../kit/threads/use-threads.ts';
import { useTodosWhere } from '../../kit/todos/window-todos.ts';
import { threadOf, topicOf } from '../navigation/beside-target.ts';
import type { Page } from '../navigation/page.ts';
import type { ShellState, ShellStore } from './shell-state.ts';

export interface WindowLists {
  /** All that were read, listed or not. */
  chats: readonly LibraryChat[];
  allConversations: readonly AgentConversationRow[];
  conversations: readonly AgentConversationRow[];
  /** With a place for each to-do that is being handed over. */
  topics: readonly ListedChat[];
  workingTopics: ReadonlySet<string>;
  /** The product AI's own, whoever runs the main chat. */
  main?: LibraryChat;
  mainChat?: MainChat;
}

interface ListSources {
  threads: Threads;
  core: CoreStatus | undefined;
  page: Page;
  state: Pick<ShellState, 'asked' | 'deleted'>;
  store: ShellStore;
}

const NONE: readonly never[] = [];

export function useWindowLists({ threads, core, page, state, store }: ListSources): WindowLists {
  const { asked, deleted } = state;
  const todos = useTodosWhere(isHandedOver, todoRowOf);
  const chats = threads.chats ?? NONE;
  const allConversations = threads.conversations ?? NONE;
  const begun = useBegunElsewhere(page);
  const conversations = useListedConversations(allConversations, core, page, deleted, begun);
  const { main, listed } = useListedTopics(chats, todos, page, deleted, begun);
  const mainChat = useSame(useMemo(() => mainChatOf(chats, conversations), [chats, conversations]));

  const settled = useMemo(
    () => settleAskedThreads(asked, listed, conversations, todos),
    [asked, listed, conversations, todos],
  );
  useEffect(() => {
    store.change((now) => (now.asked === asked ? { asked: settled } : {}));
  }, [store, asked, settled]);

  const topics = useMemo(() => {
    const pending = settled.filter((thread) => !askedThreadOnScreen(thread, listed, conversations));
    return withAskedThreads(listed, pending);
  }, [settled, listed, conversations]);
  const workingIds = useSame(
    useMemo(() => [...workingTopics(main ? [main, ...topics] : topics, todos)], [main, topics, todos]),
  );
  const working = useMemo(() => new Set(workingIds), [workingIds]);

  return useMemo(
    () => ({ chats, allConversations, conversations, topics, workingTopics: working, main, mainChat }),
    [chats, allConversations, conversations, topics, working, main, mainChat],
  );
}

function useListedConversations(
  rows: readonly AgentConversationRow[],
  core: CoreStatus | undefined,
  { view, companion }: Page,
  deleted: ReadonlySet<string>,
  begun: ReadonlySet<string>,
): readonly AgentConversationRow[] {
  const localRequests = core?.localRequests ?? NONE;
  const inMiddle = view.conversationId;
  const beside = threadOf(companion)?.id;
  const listed = useMemo(
    () =>
      withTasklessRequests(rows, localRequests).filter(
        ({ sessionId, empty, fromComputer, main }) =>
          !deleted.has(sessionId) &&
          isListedConversation({
            hasActivity:
              !empty || fromComputer === true || main === true || begun.has(agentDraftKey(sessionId)),
            onScreen: sessionId === inMiddle || sessionId === beside,
          }),
      ),
    [rows, localRequests, deleted, inMiddle, beside, begun],
  );
  return useSame(listed);
}

/**
 * The drafts that were left unsent: nothing else leads back to the first message of a thread. Those on screen are left
 * out, so that typing draws no list anew.
 */
function useBegunElsewhere({ view, companion }: Page): ReadonlySet<string> {
  const shown = [
    ...[view.conversationId, view.starting?.threadId, threadOf(companion)?.id].map(
      (id) => id && agentDraftKey(id),
    ),
    ...[view.topic, topicOf(companion)?.topic].map(norivaDraftKey),
  ];
  const keys = useSyncExternalStore(subscribeDrafts, () =>
    draftKeys()
      .filter((key) => !shown.includes(key))
      .join('\n'),
  );
  return useMemo(() => new Set(keys.split('\n')), [keys]);
}

function useListedTopics(
  chats: readonly LibraryChat[],
  todos: readonly TodoRow[],
  { view, companion }: Page,
  deleted: ReadonlySet<string>,
  begun: ReadonlySet<string>,
) {
  const open = view.section === 'noriva' ? view.topic : undefined;
  const opened = useOpenedTopics(open, topicOf(companion)?.topic);
  const split = useMemo(() => {
    const { main, topics } = splitChats(chats, open, todos, ({ id }) => begun.has(norivaDraftKey(id)));
    return { main, listed: listedTopics(topics, todos, opened).filter(({ id }) => !deleted.has(id)) };
  }, [chats, open, todos, opened, deleted, begun]);
  return useSame(split);
}
