/** What a to-do is a part of, and what is a part of it. */
import type { LibraryTodo } from '../../../../main/library/todos/todo.ts';
import { useApi } from '../../../kit/api.tsx';
import { useTodoRows } from '../../../kit/data/library-lists.ts';
import { SETTING_READS } from '../../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../../kit/data/use-cached.ts';
import { treeOf } from '../../model/todo-cascade.ts';
import type { ChatOfTodo } from '../../model/todo-chats.ts';
import { sortTodos } from '../../model/todo-sort.ts';
import { canHaveSubtasks, subtaskProgress } from '../../model/todo-tree.ts';
import { setTodoDone } from '../../writes/todo-writes.ts';
import type { TodoInspectorProps } from '../todo-inspector.tsx';
import { PartOfRow } from './part-of-row.tsx';
import { SubtaskList } from './subtask-list.tsx';

/**
 * One shared empty list, so that rows still loading give the same value at each render.
 */
const NONE: readonly LibraryTodo[] = [];
const useTree = () => treeOf(useTodoRows().data ?? NONE);

/**
 * The progress is that of the parent's children, this to-do among them: with three of them and one
 * done, the row gets 1 and 3. A parent that isn't in the loaded rows gives no row.
 */
export function ParentRow({ todo, onOpenTodo }: Pick<TodoInspectorProps, 'todo' | 'onOpenTodo'>) {
  const { parentOf, childrenOf, byId } = useTree();
  const parent = byId.get(parentOf.get(todo.id) ?? '');
  if (!parent) return null;
  return (
    <PartOfRow
      parent={parent}
      {...subtaskProgress(childrenOf.get(parent.id) ?? NONE)}
      onOpen={onOpenTodo && (() => onOpenTodo(parent.id))}
    />
  );
}

interface SubtasksProps
  extends Pick<
    TodoInspectorProps,
    'todo' | 'run' | 'onOpenTodo' | 'onToggleTodo' | 'togglingOf' | 'onAddSubtask'
  > {
  chatOf: ChatOfTodo;
}

export function Subtasks(props: SubtasksProps) {
  const { todo, run, chatOf, onOpenTodo, onToggleTodo, togglingOf, onAddSubtask } = props;
  const api = useApi();
  const { byId, childrenOf } = useTree();
  const sort = useSettingRead(SETTING_READS.todoSort, SORT_CHANGES).data ?? 'due';
  // The loaded row is preferred, with the given to-do standing in until it is there. This return
  // has to stay below the hooks, which must run at every render.
  if (!canHaveSubtasks(byId.get(todo.id) ?? todo, byId)) return null;
  // Ticking goes the list's way where one is given, and otherwise is written directly through
  // `run`.
  return (
    <SubtaskList
      subtasks={sortTodos(childrenOf.get(todo.id) ?? NONE, sort)}
      chatOf={chatOf}
      togglingOf={togglingOf}
      onToggle={onToggleTodo ?? ((id, done) => run(() => setTodoDone(api, byId.get(id), id, done)))}
      onOpen={onOpenTodo}
      onAdd={(title) => {
        // The caller's way of adding comes first; otherwise the subtask is created here as a child
        // of this to-do, and `run` shows a failure.
        if (onAddSubtask) onAddSubtask(todo.id, title);
        else run(() => api.library.createTodo(title, { parentId: todo.id }));
      }}
    />
  );
}

/**
 * Outside the component, so that the hook gets the same array at every render. Standing below its
 * use is fine, since Subtasks runs only after the module has loaded.
 */
const SORT_CHANGES = ['settings', 'todos'] as const;
