import type { SearchHit } from '../../main/library/records/search-hit.ts';
import type { LibraryTodo } from '../../main/library/todos/todo.ts';
import { t } from '../kit/translator.ts';
import type { TodoTree } from '../todos/model/todo-tree.ts';

const MAX_RESULTS = 20;

export interface SearchResult extends Omit<SearchHit, 'kind'> {
  kind: SearchHit['kind'] | 'todo';
}

/** The newest of what the library found and of the to-dos that hold the words as they were typed. */
export function searchResults(
  text: string,
  hits: readonly SearchHit[],
  shownTodos: readonly LibraryTodo[],
  { parentOf, byId }: Pick<TodoTree, 'parentOf' | 'byId'>,
): SearchResult[] {
  const needle = text.toLowerCase();
  const todos = shownTodos
    .filter(({ title }) => title.toLowerCase().includes(needle))
    .map(({ id, title, createdAt = '' }): SearchResult => {
      const parent = byId.get(parentOf.get(id) ?? '');
      const snippet = parent ? t('todos.subtasks.in', { title: parent.title }) : '';
      return { id, kind: 'todo', targetId: id, title, snippet, createdAt };
    });
  return [...hits, ...todos].sort(newestFirst).slice(0, MAX_RESULTS);
}

function newestFirst(one: SearchResult, other: SearchResult): number {
  const [earlier, later] = [one.createdAt ?? '', other.createdAt ?? ''];
  return Number(earlier < later) - Number(earlier > later);
}
