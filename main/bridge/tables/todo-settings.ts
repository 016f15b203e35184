import type {
  InboxSortMode,
  InteractionMode,
  PermissionMode,
  TodoCollection,
  TodoCollectionKey,
} from '../../library/settings/todo-settings.ts';
import type { TodoPlace } from '../../library/todos/todo.ts';
import { request } from './operation.ts';

export const todoSettings = {
  getMode: request<() => InteractionMode>(0),
  setMode: request<(mode: InteractionMode) => InteractionMode>(1),
  getApprovals: request<() => PermissionMode>(0),
  setApprovals: request<(mode: PermissionMode) => PermissionMode>(1),
  getSort: request<() => InboxSortMode>(0),
  setSort: request<(sort: InboxSortMode) => InboxSortMode>(1),
  /** An empty order only says that the order is the user's own. */
  reorder: request<(places: TodoPlace[]) => void>(1),
  getCollection: request<() => TodoCollection>(0),
  setCollection: request<(key: TodoCollectionKey, on: boolean) => TodoCollection>(2),
};
