/*
 * Builds the actions that the list offers on chosen to-dos. Changes of fields go through `update`,
 * which works out a patch for each row and hands the ids to `writeMany`; deletion goes to
 * `writeMany` directly. Setting an owner and reading a detail use `run`, while the copying actions
 * tell their outcome through `say`. Nothing is kept between calls.
 */
import type { TagChange } from '../../../main/library/records/tags.ts';
import type { LibraryTodo, TodoDetail, TodoPatch } from '../../../main/library/todos/todo.ts';
import type { OwnerChoice } from '../../../main/library/todos/todo-owner.ts';
import { useApi } from '../../kit/api.tsx';
import { writeClip } from '../../kit/clips/clip.ts';
import { todoClipOf, todosClip } from '../../kit/clips/todo-clip.ts';
import { failureText } from '../../kit/data/failure-text.ts';
import { dueChange, type ReminderLead, remindAtFor } from '../../kit/formats/reminders.ts';
import { copyLinkNotice } from '../../kit/sessions/copy-session-link.ts';
import { addTag, hasTag, isSameTag } from '../../kit/tags/tags.ts';
import { todoNow } from '../../kit/todos/window-todos.ts';
import { t } from '../../kit/translator.ts';
import { deleteTodo } from './todo-writes.ts';
import type { NoticeBoard } from './use-list-notice.ts';
import type { WriteMany } from './use-write-many.ts';

type Rows = readonly LibraryTodo[];

interface EditsOptions extends Omit<NoticeBoard, 'notice'> {
  writeMany: WriteMany;
}

export type TodoEdits = ReturnType<typeof useTodoEdits>;

/** What the list changes of the rows that are chosen, be it one or a thousand. */
export function useTodoEdits({ say, run, writeMany }: EditsOptions) {
  const api = useApi();
  const { library } = api;

  /** Rows without a change aren't written. Each may have changed since a menu or a sheet was opened for it. */
  function update(rows: Rows, changeOf: (row: LibraryTodo) => TodoPatch | undefined): Promise<number> {
    // Keyed by id, so a row that is passed twice is written once. All patches are worked out here,
    // before the first write starts.
    const changes = new Map(
      rows.flatMap((row) => {
        const change = changeOf(todoNow(row.id) ?? row);
        return change ? [[row.id, change] as const] : [];
      }),
    );
    // The ids are the keys of the same map, so `{}` only satisfies the type.
    return writeMany('update', [...changes.keys()], (id) => library.updateTodo(id, changes.get(id) ?? {}));
  }

  async function addTagTo(rows: Rows, name: string) {
    let full = 0;
    // `addTag` answers with a string where there is nothing to write. Such rows are skipped, and
    // those that are 'full' are counted for the notice below.
    const failed = await update(rows, ({ tags = [] }) => {
      const added = addTag(tags, name);
      if (added === 'full') full++;
      return typeof added === 'string' ? undefined : { tags: added };
    });
    // Where writes failed, `writeMany` has already said so, and this notice would take the place
    // of that one.
    if (full > 0 && failed === 0) say({ text: t('todos.tags-full', { count: full }) });
  }

  async function clipOf(rows: Rows) {
    const [only, ...others] = rows;
    // Exactly one row is read in full for its clip; none or several are built from the rows at
    // hand.
    return only && others.length === 0 ? todoClipOf(api, await library.getTodo(only.id)) : todosClip(rows);
  }

  return {
    due: (rows: Rows, day: string | null) => update(rows, (row) => dueChange(row, day)),
    // Without a lead, or for a row without a due day, `remindAt` is written as null. One lead for
    // mixed rows thus sets some reminders and nulls the others.
    remind: (rows: Rows, lead: ReminderLead | null) =>
      update(rows, ({ due, dueTime }) => ({
        remindAt: (lead && due && remindAtFor(due, dueTime, lead)) || null,
      })),
    priority: (rows: Rows, priority: NonNullable<TodoPatch['priority']> | null) =>
      update(rows, () => ({ priority })),
    owner: ({ id }: LibraryTodo, choice: OwnerChoice) => run(() => library.setTodoOwner(id, choice)),
    moveTo: (rows: Rows, parentId: string | null) => update(rows, () => ({ parentId })),
    addTagTo,

    async tag(rows: Rows, { add: [added], remove: [removed] }: TagChange) {
      if (removed !== undefined) {
        await update(rows, (row) =>
          hasTag(row, removed) ? { tags: row.tags?.filter((tag) => !isSameTag(tag, removed)) } : undefined,
        );
      }
      if (added !== undefined) await addTagTo(rows, added);
    },

    delete: (rows: Rows) => {
      const byId = new Map(rows.map((row) => [row.id, row]));
      // `rows.length` goes into the report of each deletion: three rows give three reports, each
      // with a `batch_size` of 3.
      return writeMany('delete', [...byId.keys()], (id) => deleteTodo(api, byId.get(id), id, rows.length));
    },

    async copyTodos(rows: Rows) {
      say();
      const count = rows.length;
      try {
        // The promise is passed on unawaited, so `writeClip` is called at once and not only after
        // the to-do was read.
        await writeClip(clipOf(rows));
        say({ text: count === 1 ? t('todos.todo-copied') : t('todos.todos-copied', { count }) });
      } catch {
        say({ text: t('todos.copy-todo-failed'), isError: true });
      }
    },

    async copyLink({ id }: LibraryTodo) {
      say();
      try {
        const { source } = await library.getTodoItself(id);
        if (!source) return say({ text: t('todos.no-session'), isError: true });
        const { text, error } = await copyLinkNotice(api, source.sessionId, source.offsetMs);
        // `isError` may be `true` or absent but not `false`, hence the spread.
        say({ text, ...(error && { isError: true }) });
      } catch (failure) {
        say({ text: failureText(failure, t('session-actions.link-failed')), isError: true });
      }
    },

    /** Nothing where it can't be read, which is then said. */
    async detailOf({ id }: LibraryTodo): Promise<TodoDetail | undefined> {
      // `run` answers only whether it went well, so the detail is carried out through this
      // variable. It stays undefined where the read fails.
      let detail: TodoDetail | undefined;
      await run(async () => {
        detail = await library.getTodo(id);
      });
      return detail;
    },
  };
}
