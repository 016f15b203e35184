import { shortened } from '../../../../main/base/values/text.ts';
import { MAX_TITLE } from '../../../../main/bridge/limits.ts';
import type { TodoFields, TodoPatch } from '../../../../main/library/todos/todo.ts';
import { addTag } from '../../../kit/tags/tags.ts';

/** What is set to nothing is left out. The title isn't among the fields. */
export function withPatch(fields: TodoFields, { title: _, ...patch }: TodoPatch): TodoFields {
  const all = Object.entries({ ...fields, ...patch });
  return Object.fromEntries(
    all.filter(
      ([, value]) => value !== null && value !== undefined && !(Array.isArray(value) && value.length === 0),
    ),
  );
}

/** A draft with what still stands in the fields of its inspector, when that closes around them. */
export function withTyped(fields: TodoFields, inspector: HTMLElement | null): TodoFields {
  const tag = inspector?.querySelector<HTMLInputElement>('[data-tags] input')?.value.trim();
  const tags = tag ? addTag(fields.tags ?? [], tag) : undefined;
  // Each text field bears the name of what it holds.
  const texts = [...(inspector?.querySelectorAll<HTMLTextAreaElement>('textarea[name]') ?? [])];
  const typed = Object.fromEntries(texts.map(({ name, value }) => [name, value.trim() || null]));
  return withPatch(fields, { ...typed, ...(Array.isArray(tags) && { tags }) });
}

/** Somebody may begin with the note, and turn elsewhere before there is a title. */
export function titleOf(title: string, { note = '' }: TodoFields): string {
  const [line = ''] = note.trim().split('\n', 1);
  return title.trim() || shortened(line.trim(), MAX_TITLE);
}
