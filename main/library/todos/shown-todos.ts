/** Which to-dos from meeting notes are listed: a change of the setting counts only for those made after it. */
import { instantOf } from '../../base/values/instants.ts';
import type { Person } from '../people/person.ts';
import type { TodoCollection, TodoCollectionKey } from '../settings/todo-settings.ts';
import type { LibraryTodo } from './todo.ts';
import { resolveOwnership, withoutSpeakerLabels } from './todo-ownership.ts';

export const DEFAULT_COLLECTION: TodoCollection = { enabled: true, othersFollowUps: false, history: [] };

type CollectedTodo = Pick<LibraryTodo, 'extractedBy' | 'ownerInfo' | 'createdAt'>;

/** Whether the list shows a to-do that was collected. Without people nobody asks whose it is. */
export function shownInTodo(
  todo: CollectedTodo,
  collection: TodoCollection,
  people: readonly Person[] | undefined,
): boolean {
  const { extractedBy, ownerInfo, createdAt } = todo;
  if (extractedBy !== 'summary' && extractedBy !== 'reextract') return true;
  const isOthers =
    people !== undefined &&
    !ownerInfo?.override?.tracked &&
    resolveOwnership(withoutSpeakerLabels(ownerInfo), people).kind === 'others';
  return switchAt(collection, isOthers ? 'othersFollowUps' : 'enabled', createdAt);
}

export function switchAt(
  collection: TodoCollection,
  key: TodoCollectionKey,
  createdAt: string | undefined,
): boolean {
  const created = instantOf(createdAt);
  const later =
    created !== undefined &&
    collection.history.find((entry) => entry.key === key && (instantOf(entry.until) ?? 0) > created);
  return later ? later.was : collection[key];
}
