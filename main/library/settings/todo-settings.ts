import { oneOf, readAll, recordOf, type StoredRecord } from '../../base/values/stored-values.ts';

/** Whether the product AI picks up to-dos by itself. */
export const INTERACTION_MODES = ['proactive', 'handoff_only'] as const;
export type InteractionMode = (typeof INTERACTION_MODES)[number];

/** Which of its actions the product AI asks about first. */
export const PERMISSION_MODES = ['ask_irreversible', 'critical_only', 'bypass'] as const;
export type PermissionMode = (typeof PERMISSION_MODES)[number];

export const INBOX_SORT_MODES = ['due', 'priority', 'added', 'custom'] as const;
export type InboxSortMode = (typeof INBOX_SORT_MODES)[number];

/** Whether to-dos are taken from notes, and also those that others are to do. */
export const TODO_COLLECTION_KEYS = ['enabled', 'othersFollowUps'] as const;
export type TodoCollectionKey = (typeof TODO_COLLECTION_KEYS)[number];

export interface TodoCollection extends Record<TodoCollectionKey, boolean> {
  /** What a switch was before: a to-do is shown by the setting of its own time. */
  history: { key: TodoCollectionKey; was: boolean; until: string }[];
}

/** The to-do settings among those that the account's devices share. */
export function collectionOf(extras: StoredRecord): TodoCollection {
  return {
    enabled: extras.inboxAutoCollectEnabled !== false,
    othersFollowUps: extras.inboxShowOthersFollowUps === true,
    history: historyOf(extras.inboxCollectionHistory),
  };
}

export function historyOf(value: unknown): TodoCollection['history'] {
  return readAll(value, (entry) => {
    const { key: stored, was, until } = recordOf(entry);
    const key = oneOf(TODO_COLLECTION_KEYS, stored);
    return key && typeof was === 'boolean' && typeof until === 'string' ? { key, was, until } : undefined;
  });
}
