/** Which of the items that a text names are no longer there. In doubt, one still is. */
import { isNotFound } from '../../account/back-end/quarro-api-error.ts';
import type { ItemReference } from '../../conversation/message/item-reference.ts';
import { pullIfMissing, serve } from '../mirror/list-sync.ts';
import type { LibraryScope } from '../mirror/scope.ts';
import { findTodo } from '../todos/todo-reads.ts';

const LISTS = { todo: 'todos', session: 'sessions', file: 'files' } as const;

export async function gone(
  scope: LibraryScope,
  references: readonly ItemReference[],
): Promise<ItemReference[]> {
  const kinds = new Set(references.map(({ kind }) => LISTS[kind]));
  await Promise.all([...kinds].map((kind) => serve(scope, kind)));
  const verdicts = await Promise.all(
    references.map((reference) => isGone(scope, reference).catch(isNotFound)),
  );
  return references.filter((_, at) => verdicts[at]);
}

async function isGone(scope: LibraryScope, { kind, id }: ItemReference): Promise<boolean> {
  if (kind === 'todo') return (await findTodo(scope, id)).state === 'dismissed';
  await pullIfMissing(scope, LISTS[kind], id);
  return scope[LISTS[kind]].get(id) === undefined;
}
