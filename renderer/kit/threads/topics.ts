/** Which of the chats with the product AI are listed beside the main chat, and which of them are at work. */
import { useState } from 'react';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';

export type TodoRow = Pick<LibraryTodo, 'id' | 'state' | 'executionQueued' | 'executionSessionId'>;

export function isHandedOver({ state, executionQueued, executionSessionId }: TodoRow): boolean {
  return Boolean(executionSessionId || executionQueued) || state === 'working';
}

/** All that the lists of threads need to know of a to-do. */
export function todoRowOf({ id, state, executionQueued, executionSessionId }: TodoRow): TodoRow {
  return { id, state, executionQueued, executionSessionId };
}

export function holdsMessages({ hasMessages }: LibraryChat): boolean {
  return hasMessages === true;
}

/** A chat without a word is a topic only while it is open or `isBegun`, or when a to-do runs in it. */
export function splitChats(
  chats: readonly LibraryChat[],
  openId?: string,
  todos: readonly TodoRow[] = [],
  isBegun: (chat: LibraryChat) => boolean = () => false,
): { main?: LibraryChat; topics: LibraryChat[] } {
  const main = chats.find((chat) => chat.main);
  const handedTo = new Set<string>();
  for (const { executionSessionId } of todos) if (executionSessionId) handedTo.add(executionSessionId);
  const isTopic = (chat: LibraryChat) =>
    holdsMessages(chat) || chat.id === openId || handedTo.has(chat.id) || isBegun(chat);
  return { main, topics: chats.filter((chat) => chat !== main && isTopic(chat)) };
}

/** What the product AI picked up by itself stays out of sight while it works, unless the user has looked in. */
export function listedTopics(
  topics: readonly LibraryChat[],
  todos: readonly TodoRow[],
  opened: ReadonlySet<string>,
): LibraryChat[] {
  const isAtWork = todoAtWork(todos);
  return topics.filter((topic) => topic.pickup !== 'proactive' || opened.has(topic.id) || !isAtWork(topic));
}

export function workingTopics(chats: readonly LibraryChat[], todos: readonly TodoRow[]): Set<string> {
  const isAtWork = todoAtWork(todos);
  return new Set(chats.filter((chat) => chat.working || isAtWork(chat)).map(({ id }) => id));
}

function todoAtWork(todos: readonly TodoRow[]): (chat: LibraryChat) => boolean {
  const atWork = new Set<string>();
  for (const { id, state, executionQueued } of todos) {
    if (state === 'working' || (executionQueued && state !== 'done')) atWork.add(id);
  }
  return ({ todoId }) => todoId !== undefined && atWork.has(todoId);
}

/** The topics that have been on screen since the caller was mounted. */
export function useOpenedTopics(...onScreen: (string | undefined)[]): ReadonlySet<string> {
  const [opened, setOpened] = useState<ReadonlySet<string>>(() => new Set());
  const added = onScreen.flatMap((id) => (id === undefined || id === 'new' || opened.has(id) ? [] : id));
  if (added.length === 0) return opened;
  const grown = new Set([...opened, ...added]);
  setOpened(grown);
  return grown;
}
