import type { NewTodoFields, TodoPatch } from '../../../../main/library/todos/todo.ts';
import { addTag } from '../../../kit/tags/tags.ts';
import { t } from '../../../kit/translator.ts';

/** What is set to nothing is left out. The title isn't among the fields. */
export function withPatch(fields: NewTodoFields, { title: _, ...patch }: TodoPatch): NewTodoFields {
  const all = Object.entries({ ...fields, ...patch });
  return Object.fromEntries(
    all.filter(
      ([, value]) => value !== null && value !== undefined && !(Array.isArray(value) && value.length === 0),
    ),
  );
}

/** With what still stands in the fields of the draft's inspector, when it closes around them. */
export function withTyped(fields: NewTodoFields, inspector: HTMLElement | null): NewTodoFields {
  const tag = inspector?.querySelector<HTMLInputElement>('[data-tags] input')?.value.trim();
  const note = inspector?.querySelector<HTMLTextAreaElement>(`textarea[aria-label="${t('todos.note')}"]`);
  const tags = tag ? addTag(fields.tags ?? [], tag) : undefined;
  return withPatch(fields, {
    ...(note && { note: note.value.trim() || null }),
    ...(Array.isArray(tags) && { tags }),
  });
}
