/** How the account's to-dos are collected, sorted and worked on. The back end keeps all of it. */
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { oneOf } from '../../base/values/stored-values.ts';
import type { TodoPlace } from '../todos/todo.ts';
import {
  collectionOf,
  historyOf,
  type InboxSortMode,
  type InteractionMode,
  PERMISSION_MODES,
  type PermissionMode,
  type TodoCollection,
  type TodoCollectionKey,
} from './todo-settings.ts';
import { createWriteChain } from './write-chain.ts';

export interface TodoSettingsDeps {
  api: QuarroApi;
  /** Sees to it that the back end knows those that were made here a moment ago. */
  landNewTodos?: (todoIds: readonly string[]) => Promise<void>;
  /** Gives the mirrored to-dos their new order. */
  placeTodos: (items: readonly TodoPlace[]) => Promise<void>;
  generation: () => number;
  onChange: () => void;
}

export type TodoSettings = ReturnType<typeof createTodoSettings>;

export function createTodoSettings(deps: TodoSettingsDeps) {
  const { api, landNewTodos, placeTodos, generation, onChange } = deps;
  const chained = createWriteChain(api, generation, onChange);

  return {
    getMode: () => api.getInteractionMode(),
    setMode: (mode: InteractionMode) => chained(() => api.setInteractionMode(mode)),
    getApprovals: () => api.getPermissionMode().then(approvalsOf),
    setApprovals: (mode: PermissionMode) => chained(() => api.setPermissionMode(mode).then(approvalsOf)),
    getSort: () => api.getInboxSortMode(),
    setSort: (sort: InboxSortMode) => chained(() => api.setInboxSortMode(sort)),

    /** The back end takes an order as the wish to sort by it; without one that has to be said. */
    reorder: (items: TodoPlace[]) =>
      chained(async (stillCurrent) => {
        if (items.length === 0) {
          await api.setInboxSortMode('custom');
          return;
        }
        await landNewTodos?.(items.map(({ id }) => id));
        stillCurrent();
        await api.reorderInboxItems(items);
        stillCurrent();
        await placeTodos(items);
      }),

    getCollection: () => api.getSettingsExtras().then(collectionOf),
    setCollection: (key: TodoCollectionKey, on: boolean) =>
      chained(async (): Promise<TodoCollection> => {
        const { enabled, othersFollowUps, history } = await api.setInboxCollection({ [key]: on });
        return { enabled, othersFollowUps, history: historyOf(history) };
      }),
  };
}

/** A mode of a later version reads as the one that asks most. */
function approvalsOf(mode: string): PermissionMode {
  return oneOf(PERMISSION_MODES, mode) ?? 'ask_irreversible';
}
