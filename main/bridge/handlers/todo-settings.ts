import {
  INBOX_SORT_MODES,
  INTERACTION_MODES,
  PERMISSION_MODES,
  TODO_COLLECTION_KEYS,
} from '../../library/settings/todo-settings.ts';
import { todoOrder } from '../checks/todos.ts';
import { flag, oneOf } from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type TodoSettings = typeof IpcInvoke.todoSettings;

export interface TodoSettingsDeps {
  todoSettings: ServiceOf<TodoSettings>;
}

export function todoSettingsHandlers({ todoSettings }: TodoSettingsDeps): Handlers<TodoSettings> {
  return {
    getMode: handle(() => todoSettings.getMode()),
    setMode: handle((mode) => todoSettings.setMode(oneOf(mode, INTERACTION_MODES, 'mode'))),
    getApprovals: handle(() => todoSettings.getApprovals()),
    setApprovals: handle((mode) => todoSettings.setApprovals(oneOf(mode, PERMISSION_MODES, 'approvals'))),
    getSort: handle(() => todoSettings.getSort()),
    setSort: handle((sort) => todoSettings.setSort(oneOf(sort, INBOX_SORT_MODES, 'sort'))),
    reorder: handle((places) => todoSettings.reorder(todoOrder(places))),
    getCollection: handle(() => todoSettings.getCollection()),
    setCollection: handle((key, on) =>
      todoSettings.setCollection(oneOf(key, TODO_COLLECTION_KEYS, 'switch'), flag(on, 'switch')),
    ),
  };
}
