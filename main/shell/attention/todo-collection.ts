import { isRecord, readAll, type StoredRecord } from '../../base/values/stored-values.ts';
import { TODO_COLLECTION_KEYS, type TodoCollection } from '../../library/todo-settings.ts';

/** How to-dos are taken from notes, among the settings that the account's devices share. */
export function todoCollectionOf(extras: StoredRecord): TodoCollection {
  return {
    enabled: extras.inboxAutoCollectEnabled !== false,
    othersFollowUps: extras.inboxShowOthersFollowUps === true,
    history: readAll(extras.inboxCollectionHistory, changeOf),
  };
}

function changeOf(entry: unknown): TodoCollection['history'][number] | undefined {
  if (!isRecord(entry)) return undefined;
  const { was, until } = entry;
  const key = TODO_COLLECTION_KEYS.find((each) => each === entry.key);
  return key && typeof was === 'boolean' && typeof until === 'string' ? { key, was, until } : undefined;
}
