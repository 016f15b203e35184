/**
 * Everything that waits for the person: plans to approve, conversations that ask something, and to-dos. Its length is
 * the number on the application's icon. Conversations and plans are read each time, since they change by the second;
 * to-dos, and how they are collected, are kept from the last refresh.
 */
import type { CoreStatus } from '../../agents/daemon/core-status.ts';
import type { PlanRecord } from '../../agents/messages/plan-record.ts';
import { compareTexts } from '../../base/values/text.ts';
import type { AgentConversationRow } from '../../conversation/threads/conversation-row.ts';
import type { Person } from '../../library/people/person.ts';
import type { TodoCollection } from '../../library/settings/todo-settings.ts';
import { DEFAULT_COLLECTION, shownInTodo } from '../../library/todos/shown-todos.ts';
import type { LibraryTodo } from '../../library/todos/todo.ts';
import { todoReason, withTasklessRequests } from './asking.ts';
import type { NeedsYouItem, TodoReason } from './needs-you-item.ts';

export interface NeedsYouDeps {
  signedIn: () => boolean;
  status: () => Pick<CoreStatus, 'conversations' | 'localRequests'>;
  plans: () => readonly PlanRecord[];
  /** Those that aren't done, newest first. */
  todos: () => Promise<readonly LibraryTodo[]>;
  collection: () => Promise<TodoCollection>;
  /** None when nobody asks whose a to-do is. */
  persons: () => Promise<readonly Person[] | undefined>;
  onChange: (count: number) => void;
  onList: (items: NeedsYouItem[]) => void;
  refreshTray: () => void;
}

export type NeedsYou = ReturnType<typeof createNeedsYou>;

interface AskingTodo {
  todo: LibraryTodo;
  reason: TodoReason;
}

export function createNeedsYou(deps: NeedsYouDeps) {
  const { signedIn, status, plans, onChange, onList, refreshTray } = deps;
  let asking: AskingTodo[] = [];
  let collection = DEFAULT_COLLECTION;
  let persons: readonly Person[] | undefined;
  let settingsAreOld = true;
  let refreshing: Promise<void> | undefined;
  let isWantedAgain = false;
  let signOuts = 0;
  let toldCount: number | undefined;
  let toldList: string | undefined;

  function items(): NeedsYouItem[] {
    if (!signedIn()) return [];
    const { conversations, localRequests } = status();
    return needsYouItems(withTasklessRequests(conversations, localRequests), plans(), asking);
  }

  function check(): void {
    const list = items();
    const text = JSON.stringify(list);
    if (text !== toldList) {
      toldList = text;
      onList(list);
    }
    if (list.length !== toldCount) {
      toldCount = list.length;
      onChange(list.length);
    }
  }

  function refresh(): Promise<void> {
    // At once: a read that is under way may take until the next account has come.
    if (!signedIn()) {
      asking = [];
      signOuts += 1;
    }
    isWantedAgain = true;
    refreshing ??= refreshUntilSettled();
    return refreshing;
  }

  async function refreshUntilSettled(): Promise<void> {
    try {
      while (isWantedAgain) {
        isWantedAgain = false;
        await readAnew();
        check();
      }
    } finally {
      refreshing = undefined;
    }
    refreshTray();
  }

  async function readAnew(): Promise<void> {
    const begun = signOuts;
    const readsSettings = settingsAreOld;
    settingsAreOld = false;
    const [todos, ...settings] = await Promise.all([
      whileSignedIn(deps.todos, [], []),
      readsSettings ? whileSignedIn(deps.collection, DEFAULT_COLLECTION, DEFAULT_COLLECTION) : collection,
      readsSettings ? whileSignedIn(deps.persons, undefined, []) : persons,
    ]);
    if (begun !== signOuts) return;
    [collection, persons] = settings;
    asking = todos.flatMap((todo) => {
      const reason = todoReason(todo);
      return reason && isListed(todo) ? [{ todo, reason }] : [];
    });
  }

  async function whileSignedIn<Value>(
    read: () => Promise<Value>,
    signedOut: Value,
    failed: Value,
  ): Promise<Value> {
    if (!signedIn()) return signedOut;
    try {
      return await read();
    } catch {
      return failed;
    }
  }

  function isListed(todo: LibraryTodo): boolean {
    return todo.extractedBy !== 'automation' && shownInTodo(todo, collection, persons);
  }

  return {
    items,
    count: () => items().length,
    /** Tells what has changed since it was told last. */
    check,
    refreshTodos: refresh,
    refreshSettings(): Promise<void> {
      settingsAreOld = true;
      return refresh();
    },
  };
}

/** What waits for the user, each thing once: a conversation stands for its to-do, and so does a plan. */
export function needsYouItems(
  conversations: readonly AgentConversationRow[],
  plans: readonly PlanRecord[],
  todos: readonly AskingTodo[],
): NeedsYouItem[] {
  const asking = conversations.filter(({ needsYou }) => needsYou > 0);
  const askingSessions = new Set(asking.map(({ sessionId }) => sessionId));
  const askedTodos = new Set(asking.map(({ todoId }) => todoId));
  const proposed = plans
    .filter(({ status }) => status === 'proposed')
    .sort((one, other) => compareTexts(one.createdAt ?? '', other.createdAt ?? ''));
  const planSessions = new Set(proposed.map(({ sessionId }) => sessionId));

  const waiting = todos.filter(({ todo: { id, executionSessionId = '' }, reason }) => {
    if (askingSessions.has(executionSessionId)) return false;
    return reason !== 'waiting' || !(askedTodos.has(id) || planSessions.has(executionSessionId));
  });
  return [
    ...proposed.map(({ id, sessionId }): NeedsYouItem => ({ kind: 'plan', planId: id, sessionId })),
    ...asking.map(({ sessionId, provider }): NeedsYouItem => ({ kind: 'conversation', sessionId, provider })),
    ...waiting.map(({ todo, reason }): NeedsYouItem => ({ kind: 'todo', todoId: todo.id, reason })),
  ];
}
